export { mayOpen } from './features/session/formRights'

/** The code of every page, by its file. */
export const screens = import.meta.glob('/src/pages/**/*.vue')
