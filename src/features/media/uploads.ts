import { inject, onBeforeUnmount, provide, type InjectionKey } from 'vue'

/** Says what of an upload is still on its way. */
type Upload = () => string | undefined
const UPLOADS: InjectionKey<Set<Upload>> = Symbol('uploads')

/** For a form with uploads anywhere in it: gives what keeps it from being saved yet. */
export function useUploads(): Upload {
  const uploads = new Set<Upload>()
  provide(UPLOADS, uploads)
  return () => [...uploads].map((upload) => upload()).find(Boolean)
}

export function joinUploads(upload: Upload): void {
  const uploads = inject(UPLOADS, undefined)
  uploads?.add(upload)
  onBeforeUnmount(() => uploads?.delete(upload))
}
