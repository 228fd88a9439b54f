import { inject, type InjectionKey } from 'vue'

/** Whether the user may change what a page shows; who may not is told. The page of a stored document provides it. */
export const MAY_EDIT: InjectionKey<() => boolean> = Symbol('mayEdit')

/** For what begins a change, in a form as on such a page. */
export const useMayEdit = () => inject(MAY_EDIT, () => true)
