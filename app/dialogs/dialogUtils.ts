import { log, Runtime } from 'vkcore';
import type {
  SheetCallback,
  SheetChoice,
  SheetOptions,
} from '../kestrix-composites/kx-vkm/action-sheet/actionSheetOptions.ts';
import type { AlertChoice, AlertOptions, ConfirmOptions } from '../kestrix-composites/kx-vkm/alert-box/alertOptions.ts';
import { callPageElement } from '../shell/pageElements.ts';
import { type PageMessage, PageMessages } from './pageMessages.ts';

export interface ActionSheetParams<Choice extends SheetChoice> {
  readonly title?: string | undefined;
  readonly description?: string | undefined;
  readonly items: readonly Choice[];
  readonly callback: SheetCallback<Choice>;
  readonly options?: SheetOptions | undefined;
}

type DialogTag = 'kx-vkm-alert-box' | 'kx-vkm-action-sheet';

/** Milliseconds for the dialogs to come, and between two looks. */
const patience = 60_000;
const pause = 50;

function findReady<Tag extends DialogTag>(tag: Tag): HTMLElementTagNameMap[Tag] | undefined {
  const element = document.querySelector(tag);
  return element?.classList.contains('kx-complete') ? element : undefined;
}

/** The page has one of each. They come after the first screen, which may have something to say before that. */
function speak<Tag extends DialogTag>(tag: Tag, say: (element: HTMLElementTagNameMap[Tag]) => void): void {
  const element = findReady(tag);
  if (element) say(element);
  else void speakLater(tag, say);
}

/** Waits for the dialog alone: a screen that never gets ready must not keep the user from reading why. */
async function speakLater<Tag extends DialogTag>(
  tag: Tag,
  say: (element: HTMLElementTagNameMap[Tag]) => void,
): Promise<void> {
  const { ended } = Runtime.current;
  const latest = performance.now() + patience;
  while (!ended.aborted && performance.now() < latest) {
    await new Promise((resolve) => setTimeout(resolve, pause));
    const element = findReady(tag);
    if (element) return say(element);
  }
  if (!ended.aborted) log.VKCoreLogger.getLogger().error(`The page has no <${tag}>`);
}

/** Tells the user something that they have to know before they go on. */
export function showAlert(options: AlertOptions): void {
  speak('kx-vkm-alert-box', (box) => box.showAlert(options));
}

/** Asks for one of two answers. */
export function showConfirm<Choice extends AlertChoice>(options: ConfirmOptions<Choice>): void {
  speak('kx-vkm-alert-box', (box) => box.showConfirm(options));
}

export function closeAlert(): void {
  speak('kx-vkm-alert-box', (box) => box.close());
}

/** Has the open alert say that its work is under way, until `closeAlert`. */
export function openInprogressAlert(): void {
  speak('kx-vkm-alert-box', (box) => box.openInprogressAlert());
}

/** Offers a list of choices. */
export function openActionSheet<Choice extends SheetChoice>(params: ActionSheetParams<Choice>): void {
  const { items, callback, description, title, options } = params;
  speak('kx-vkm-action-sheet', (sheet) => sheet.open(items, callback, description, title, options));
}

/** Nobody gets an answer. */
export function closeActionSheet(): void {
  speak('kx-vkm-action-sheet', (sheet) => sheet.close());
}

/** Each with the class that it has while it is open. */
const sheets = { actionSheet: 'slide-in-bottom', contextualActionSheet: 'swing-in-top-bck' };

/** A screen takes its sheets and menus along when a link, or something shared, leads the user away from it. */
export function closeSheets(): void {
  for (const [id, openClass] of Object.entries(sheets)) {
    if (document.querySelector(`.${openClass}`)) callPageElement(id, 'close');
  }
}

/** Tells the user something while they go on. */
export function showMessage(message: PageMessage): void {
  PageMessages.getInstance().show(message);
}

/** Banners that tell of something new stay, unless these have to go as well. */
export function clearMessages(withBanners = false): void {
  const messages = PageMessages.getInstance();
  if (withBanners) messages.remove(() => true);
  else messages.leaveScreen();
}

/** Shows the banners that came since `stopBannerNotifications`. */
export function startBannerNotifications(): void {
  PageMessages.getInstance().releaseBanners();
}

/** Keeps banners back, where they would lie over what the user reads. */
export function stopBannerNotifications(): void {
  PageMessages.getInstance().holdBanners();
}
