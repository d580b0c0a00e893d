import { offline, Runtime, util } from 'vkcore';
import { LoginService } from '../../../auth/loginService.ts';
import { showAlert } from '../../../dialogs/dialogUtils.ts';
import { say } from '../../../i18n/syncBanner.ts';
import { FrontLayer } from '../../../shell/frontLayer.ts';

/**
 * Time without a connection after which the alert opens, in milliseconds. Shorter interruptions are common on the road.
 */
const alertDelay = 5000;

/**
 * A modal dialog, a form (even if none of its fields has the focus), a page where users choose records for a form, an
 * open list of choices, or the calendar's open month.
 */
const busySelector =
  ':modal, .vkm-form-page, #picker-view, .kx-listbox-drop-layer, #display-date-container > [aria-expanded="true"]';

/** Whether an alert would interrupt the user's work. */
const isBusy = () =>
  Runtime.current.get(FrontLayer).isOpen ||
  document.querySelector(busySelector) !== null ||
  document.activeElement?.matches('input, textarea, select, [contenteditable]') === true;

/** Explains whether changes can be saved offline. In browsers, only one tab can save them. */
async function explainChanges(): Promise<string> {
  if (await util.Utility.isOfflineWriteEnabled()) return say('syncBanner.OFFLINE_INFO');
  const isInOtherTab = (await offline.PersistenceManager.getInstance()).isInOtherTab();
  return say(isInOtherTab ? 'syncBanner.OFFLINE_OTHER_TAB' : 'syncBanner.OFFLINE_READ_ONLY');
}

/**
 * Alert that explains what users can do offline. It's only shown once. After that, or if it would interrupt the user,
 * the banner is enough.
 */
export class LossAlert {
  #wasShown = false;
  #timer: ReturnType<typeof setTimeout> | undefined;
  #abortController = new AbortController();

  schedule(): void {
    this.withdraw();
    this.#timer = setTimeout(() => void this.#show(), alertDelay);
  }

  /** Cancels the alert, or closes it if it's already open. */
  withdraw(): void {
    clearTimeout(this.#timer);
    this.#abortController.abort();
  }

  async #show(): Promise<void> {
    // Users who have chosen to work offline know it.
    if (this.#wasShown || isBusy() || LoginService.getInstance().isWithoutServer) return;
    this.#abortController = new AbortController();
    const { signal } = this.#abortController;
    const message = await explainChanges();
    // The user may have started something in the meantime.
    if (signal.aborted || isBusy()) return;
    this.#wasShown = true;
    showAlert({ title: say('syncBanner.CONNECTION_LOST'), message, until: signal });
  }
}
