import type { ActionSheetElement } from '../kestrix-composites/kx-vkm/action-sheet/index.ts';
import type { SheetCallback, SheetChoice, SheetOptions } from '../kestrix-composites/kx-vkm/action-sheet/options.ts';
import type { AlertBoxElement } from '../kestrix-composites/kx-vkm/alert-box/index.ts';
import type { AlertChoice, AlertOptions, ConfirmOptions } from '../kestrix-composites/kx-vkm/alert-box/options.ts';
import { type PageMessage, PageMessages } from './pageMessages.ts';

export interface ActionSheetParams<Choice extends SheetChoice> {
  readonly title?: string | undefined;
  readonly description?: string | undefined;
  readonly items: readonly Choice[];
  readonly callback: SheetCallback<Choice>;
  readonly options?: SheetOptions | undefined;
}

function alertBox(): AlertBoxElement {
  const element = document.querySelector('kx-vkm-alert-box');
  if (!element) throw new Error('The page has no alert box');
  return element;
}

function actionSheet(): ActionSheetElement {
  const element = document.querySelector('kx-vkm-action-sheet');
  if (!element) throw new Error('The page has no action sheet');
  return element;
}

/** Tells the user something that he has to know before he goes on. */
export function showAlert(options: AlertOptions): void {
  alertBox().showAlert(options);
}

/** Asks for one of two answers. */
export function showConfirm<Choice extends AlertChoice>(options: ConfirmOptions<Choice>): void {
  alertBox().showConfirm(options);
}

export function closeAlert(): void {
  alertBox().close();
}

/** Has the open alert say that its work is under way, until `closeAlert`. */
export function openInprogressAlert(): void {
  alertBox().openInprogressAlert();
}

/** Offers a list of choices. */
export function openActionSheet<Choice extends SheetChoice>(params: ActionSheetParams<Choice>): void {
  const { items, callback, description, title, options } = params;
  actionSheet().open(items, callback, description, title, options);
}

/** Nobody gets an answer. */
export function closeActionSheet(): void {
  actionSheet().close();
}

/** Tells the user something while he goes on. */
export function showMessage(message: PageMessage): void {
  PageMessages.getInstance().show(message);
}

/** Banners stay, unless these have to go as well. */
export function clearMessages(withBanners = false): void {
  PageMessages.getInstance().remove(({ isToastBanner }) => withBanners || !isToastBanner);
}

/** Shows the banners that came since `stopBannerNotifications`. */
export function startBannerNotifications(): void {
  PageMessages.getInstance().releaseBanners();
}

/** Keeps banners back, where they would lie over what the user reads. */
export function stopBannerNotifications(): void {
  PageMessages.getInstance().holdBanners();
}
