export type { LauncherRequest } from '../popup/element/launcher.ts';
export type { PopupAnimation, PopupWidgetOptions } from '../popup/element/options.ts';
export { Popup } from '../popup/element/popup.ts';
