import { model, Runtime } from 'vkcore';
import { FrontLayer } from '../../../shell/frontLayer.ts';
import { hideOverlay, showOverlay } from '../../../shell/overlayDisplay.ts';

const layer = 100;

/**
 * Not all of the page: dialogs, messages and the live region have to go on speaking. And the module itself, not what holds
 * it: in Chromium an element that inherits inertness while it fades in can stay inert for good.
 */
const covered = '#pageContent > main > *, #pageContent > kx-vkm-sync-banner';

/** Keeps fingers, keyboards and screen readers from the screen while the menu or the search lies over it. */
export class PageCover {
  readonly #front = Runtime.current.get(FrontLayer);
  #isShown = false;

  /** The back button does the same as a tap. */
  show(onTap: () => void): void {
    this.hide();
    this.#set(true);
    this.#front.close.value = onTap;
    showOverlay(onTap, layer, undefined, model.UserActionType.GLOBAL_SEARCH_CLOSE_OVERLAY);
  }

  /** The overlay stays when it is somebody else's. */
  hide(): void {
    if (!this.#isShown) return;
    this.#set(false);
    this.#front.close.value = undefined;
    hideOverlay();
  }

  #set(isShown: boolean): void {
    this.#isShown = isShown;
    document.body.classList.toggle('ask-corvane-covers', isShown);
    for (const part of document.querySelectorAll<HTMLElement>(covered)) part.inert = isShown;
  }
}
