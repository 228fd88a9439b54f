import 'vant/es/image-preview/style/index'
import { showImagePreview } from 'vant'
import { watch } from 'vue'
import { savePicture } from './device/files'
import { confirm } from './dialog'
import { topPage } from './pages'
import { pictureUrl } from './picture'

/** Shows pictures full-screen. A long press offers to save the visible one. */
export function previewPictures(paths: string[], first = paths[0]): void {
  const popups = topPage.value?.popups
  const images = paths.map(pictureUrl)
  const close = () => preview.close()
  // Close the preview if a tapped notification opens another page.
  const stop = watch(topPage, close)
  const preview = showImagePreview({
    images,
    startPosition: Math.max(paths.indexOf(first), 0),
    closeable: true,
    // Back closes the preview through `popups`.
    closeOnPopstate: false,
    onClose: () => {
      stop()
      popups?.delete(close)
    },
    onLongPress: async ({ index }: { index: number }) => {
      if (await confirm({ message: '保存图片到手机？', confirmText: '保存图片' })) await savePicture(images[index])
    },
  } as Parameters<typeof showImagePreview>[0] & object)
  popups?.add(close)
}
