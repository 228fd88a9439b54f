import 'vant/es/image-preview/style/index'
import { showImagePreview } from 'vant'
import { watch } from 'vue'
import { savePicture } from './device/files'
import { confirm } from './dialog'
import { topPage } from './pages'
import { pictureUrl } from './picture'

/** Pictures over the whole screen; a long press offers to save the one in view. */
export function previewPictures(paths: string[], first = paths[0]): void {
  const popups = topPage.value?.popups
  const images = paths.map(pictureUrl)
  const close = () => preview.close()
  // A notice that is tapped opens its page above this one.
  const stop = watch(topPage, close)
  const preview = showImagePreview({
    images,
    startPosition: Math.max(paths.indexOf(first), 0),
    closeable: true,
    // Back finds it among the popups.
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
