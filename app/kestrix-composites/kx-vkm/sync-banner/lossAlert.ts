import { offline, Runtime, util } from 'vkcore';
import { showAlert } from '../../../dialogs/dialogUtils.ts';
import { say } from '../../../i18n/syncBanner.ts';
import { FrontLayer } from '../../../shell/frontLayer.ts';

/** Milliseconds. Shorter losses are common on the road, and no reason to interrupt anybody. */
const patience = 5000;

/** A form, also while none of its fields has the focus, and an open list of choices. */
const work = ':modal, .vkm-form-page, .kx-listbox-drop-layer';

/** Whether the user is in the middle of something that an alert would interrupt. */
const isBusy = () =>
  Runtime.current.get(FrontLayer).isOpen ||
  document.querySelector(work) !== null ||
  document.activeElement?.matches('input, textarea, select, [contenteditable]') === true;

/** What becomes of changes now. A browser lets one of its tabs keep them. */
async function explainChanges(): Promise<string> {
  if (await util.Utility.isOfflineWriteEnabled()) return say('syncBanner.OFFLINE_INFO');
  const isInOtherTab = (await offline.PersistenceManager.getInstance()).isInOtherTab();
  return say(isInOtherTab ? 'syncBanner.OFFLINE_OTHER_TAB' : 'syncBanner.OFFLINE_READ_ONLY');
}

/** Explains once what can be done without a connection. After that, and wherever it would disturb, the banner is enough. */
export class LossAlert {
  #wasShown = false;
  #timer: ReturnType<typeof setTimeout> | undefined;
  #loss = new AbortController();

  schedule(): void {
    this.withdraw();
    this.#timer = setTimeout(() => void this.#show(), patience);
  }

  /** The alert closes by itself when it is still open. */
  withdraw(): void {
    clearTimeout(this.#timer);
    this.#loss.abort();
  }

  async #show(): Promise<void> {
    if (this.#wasShown || isBusy()) return;
    this.#loss = new AbortController();
    const { signal } = this.#loss;
    const message = await explainChanges();
    // The user may have begun something meanwhile.
    if (signal.aborted || isBusy()) return;
    this.#wasShown = true;
    showAlert({ title: say('syncBanner.CONNECTION_LOST'), message, until: signal });
  }
}
