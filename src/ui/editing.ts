import { inject, type InjectionKey } from 'vue'

/** Returns whether the user may edit the page's document, and tells them if not. Provided by the page of a stored document. */
export const MAY_EDIT: InjectionKey<() => boolean> = Symbol('mayEdit')

/** For buttons that start editing. In a form, where nothing provides `MAY_EDIT`, it always returns true. */
export const useMayEdit = () => inject(MAY_EDIT, () => true)
