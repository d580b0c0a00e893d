import { log, Runtime } from 'vkcore';
import { callPageElement } from '../shell/pageElements.ts';
import type { SheetCallback, SheetChoice, SheetOptions } from './actionSheetOptions.ts';
import type { AlertChoice, AlertOptions, ConfirmOptions } from './alertOptions.ts';
import type { ContextualSheetParams, MenuAction } from './contextualActionOptions.ts';
import { type PageMessage, PageMessages } from './pageMessages.ts';

export interface ActionSheetParams<Choice extends SheetChoice> {
  readonly title?: string | undefined;
  readonly description?: string | undefined;
  readonly items: readonly Choice[];
  readonly callback: SheetCallback<Choice>;
  readonly options?: SheetOptions | undefined;
}

type DialogTag = 'kx-vkm-alert-box' | 'kx-vkm-action-sheet' | 'kx-vkm-contextual-action-sheet';

/** Maximum time to wait for the dialogs, and pause between two checks, in milliseconds. */
const dialogTimeout = 60_000;
const checkInterval = 50;

function findReady<Tag extends DialogTag>(tag: Tag): HTMLElementTagNameMap[Tag] | undefined {
  const element = document.querySelector(tag);
  return element?.classList.contains('kx-complete') ? element : undefined;
}

/** Calls one of the page's dialogs. They load after the first screen, which may need them earlier. */
function withDialog<Tag extends DialogTag>(tag: Tag, call: (element: HTMLElementTagNameMap[Tag]) => void): void {
  const element = findReady(tag);
  if (element) call(element);
  else void withDialogLater(tag, call);
}

/**
 * Waits only for the dialog, not for the screen. If a screen never gets ready, the user must still be able to read why.
 */
async function withDialogLater<Tag extends DialogTag>(
  tag: Tag,
  call: (element: HTMLElementTagNameMap[Tag]) => void,
): Promise<void> {
  const { ended } = Runtime.current;
  const deadline = performance.now() + dialogTimeout;
  while (!ended.aborted && performance.now() < deadline) {
    await new Promise((resolve) => setTimeout(resolve, checkInterval));
    const element = findReady(tag);
    if (element) return call(element);
  }
  if (!ended.aborted) log.VKCoreLogger.getLogger().error(`The page has no <${tag}>`);
}

/** Shows a message that the user has to read before continuing. */
export function showAlert(options: AlertOptions): void {
  withDialog('kx-vkm-alert-box', (box) => box.showAlert(options));
}

/** Asks the user to choose between two answers. */
export function showConfirm<Choice extends AlertChoice>(options: ConfirmOptions<Choice>): void {
  withDialog('kx-vkm-alert-box', (box) => box.showConfirm(options));
}

export function closeAlert(): void {
  withDialog('kx-vkm-alert-box', (box) => box.close());
}

/** Shows a spinner in the newest alert. From then on, only `closeAlert` can close it. */
export function openInprogressAlert(): void {
  withDialog('kx-vkm-alert-box', (box) => box.openInprogressAlert());
}

/** Lets the user choose from a list. */
export function openActionSheet<Choice extends SheetChoice>(params: ActionSheetParams<Choice>): void {
  const { items, callback, description, title, options } = params;
  withDialog('kx-vkm-action-sheet', (sheet) => sheet.open(items, callback, description, title, options));
}

/** Closes the sheet without calling its callback. */
export function closeActionSheet(): void {
  withDialog('kx-vkm-action-sheet', (sheet) => sheet.close());
}

/** Opens the menu of a card, unless the card has left the page before the menu was loaded. */
export function openCardMenu<Action extends MenuAction>(params: ContextualSheetParams<Action>): void {
  const card = document.getElementById(params.parentId);
  withDialog('kx-vkm-contextual-action-sheet', (sheet) => {
    if (!card || card.isConnected) sheet.open(params);
  });
}

/** Ids of the sheets, with the CSS class that each has while it's open. */
const sheets = { actionSheet: 'slide-in-bottom', contextualActionSheet: 'swing-in-top-bck' };

/** Closes the sheets and menus of a screen when a link, or shared files, take the user to another screen. */
export function closeSheets(): void {
  for (const [id, openClass] of Object.entries(sheets)) {
    if (document.querySelector(`.${openClass}`)) callPageElement(id, 'close');
  }
}

/** Shows a message while the user continues. */
export function showMessage(message: PageMessage): void {
  PageMessages.getInstance().show(message);
}

/** Removes messages when the user leaves a screen. Banners about something new stay, unless `withBanners` is true. */
export function clearMessages(withBanners = false): void {
  const messages = PageMessages.getInstance();
  if (withBanners) messages.remove(() => true);
  else messages.leaveScreen();
}

/** Shows the banners that have arrived since `stopBannerNotifications`. */
export function startBannerNotifications(): void {
  PageMessages.getInstance().releaseBanners();
}

/** Holds back banners while they would cover text that the user is reading. */
export function stopBannerNotifications(): void {
  PageMessages.getInstance().holdBanners();
}
