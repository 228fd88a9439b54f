import { inject, onBeforeUnmount, provide, type InjectionKey } from 'vue'

type IsUploading = () => boolean
const UPLOADS: InjectionKey<Set<IsUploading>> = Symbol('uploads')

/** For a form with uploads anywhere in it: whether one is still on its way, of which the user is told. */
export function useUploads(): IsUploading {
  const uploads = new Set<IsUploading>()
  provide(UPLOADS, uploads)
  return () => [...uploads].some((isUploading) => isUploading())
}

export function joinUploads(isUploading: IsUploading): void {
  const uploads = inject(UPLOADS, undefined)
  uploads?.add(isUploading)
  onBeforeUnmount(() => uploads?.delete(isUploading))
}
