export type { LauncherRequest } from '../popup/element/launcher.ts';
export { Popup } from '../popup/element/popup.ts';
export type { PopupAnimation, PopupWidgetOptions } from '../popup/element/popupElementOptions.ts';
