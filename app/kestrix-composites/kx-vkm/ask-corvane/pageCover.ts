import { model, Runtime } from 'vkcore';
import { FrontLayer } from '../../../shell/frontLayer.ts';
import { hideOverlay, showOverlay } from '../../../shell/overlayDisplay.ts';

const overlayLayer = 100;

/**
 * Selects the parts of the page to block. Excludes dialogs, messages and the live region, which screen readers must
 * still reach. Selects the children of `main`, not `main` itself: in Chromium, an element that inherits `inert` while
 * it fades in can stay inert forever.
 */
const covered = '#pageContent > main > *, #pageContent > kx-vkm-sync-banner';

/** Blocks pointers, keyboards and screen readers on the screen while the menu or the search covers it. */
export class PageCover {
  readonly #frontLayer = Runtime.current.get(FrontLayer);
  #removeLayer = () => {};
  #isShown = false;

  /** The back button calls `onTap` too. */
  show(onTap: () => void): void {
    this.hide();
    this.#set(true);
    this.#removeLayer = this.#frontLayer.add(onTap);
    showOverlay(onTap, overlayLayer, undefined, model.UserActionType.GLOBAL_SEARCH_CLOSE_OVERLAY);
  }

  /** Doesn't close an overlay that other code has opened. */
  hide(): void {
    if (!this.#isShown) return;
    this.#set(false);
    this.#removeLayer();
    hideOverlay();
  }

  #set(isShown: boolean): void {
    this.#isShown = isShown;
    document.body.classList.toggle('ask-corvane-covers', isShown);
    for (const part of document.querySelectorAll<HTMLElement>(covered)) part.inert = isShown;
  }
}
