export { Dialog } from '../controls/dialog/dialog.ts';
export type { DialogOptions } from '../controls/dialog/dialogOptions.ts';
