// Not in package.json: only the version that `barcode-detector` brings works with it.
import readerFile from 'zxing-wasm/reader/zxing_reader.wasm?url'

export interface FoundCode {
  rawValue: string
  boundingBox: DOMRectReadOnly
}

interface Detector {
  detect(picture: HTMLVideoElement): Promise<FoundCode[]>
}

interface DetectorClass {
  new (options: { formats: string[] }): Detector
  getSupportedFormats(): Promise<string[]>
}

const FORMATS = ['qr_code', 'ean_13', 'ean_8', 'upc_a', 'upc_e', 'code_128', 'code_39', 'code_93', 'itf', 'codabar', 'data_matrix']

/** Always the same object: with a new one, the library would load its reader again, which takes 20 MB of memory. */
const overrides = { locateFile: () => readerFile }

/** Returns the browser's own barcode reader if it has one, otherwise the one that comes with the app. */
export async function loadDetector(): Promise<Detector> {
  const own = (globalThis as { BarcodeDetector?: DetectorClass }).BarcodeDetector
  const known = (await own?.getSupportedFormats().catch(() => [])) ?? []
  if (own && known.includes('qr_code') && known.includes('ean_13')) {
    return new own({ formats: FORMATS.filter((format) => known.includes(format)) })
  }
  const { BarcodeDetector, prepareZXingModule, purgeZXingModule } = await import('barcode-detector/ponyfill')
  await prepareZXingModule({ overrides, fireImmediately: true }).catch((error) => {
    // Otherwise the library would remember the failed download and not try again.
    purgeZXingModule()
    throw error
  })
  return new (BarcodeDetector as unknown as DetectorClass)({ formats: FORMATS })
}
