import { disableAllFocusableElements } from '../../../kernel/dom/keyboardFocus.ts';
import { isLogicalAncestorOrSelf } from '../../../kernel/dom/logicalTree.ts';
import { CustomContent } from '../../../plx/component/customContent.ts';

/**
 * Content that an application draws in a bubble. If one of its controls has the focus, redrawing the content would lose
 * the focus.
 */
export class BubbleContent extends CustomContent {
  readonly #abortController = new AbortController();
  #frame = 0;

  /** Controls in the content can't be reached with the Tab key. Users go to them from the item. */
  override renderContent(...args: Parameters<CustomContent['renderContent']>): boolean {
    const hasContent = super.renderContent(...args);
    disableAllFocusableElements(this.getElem());
    return hasContent;
  }

  /** Whether a control in the content has the focus, or something in its popup. */
  isInUse(): boolean {
    const { activeElement } = document;
    return !!activeElement && isLogicalAncestorOrSelf(this.getElem(), activeElement);
  }

  /** Calls `draw` in the next frame, or when the focus has left the content. Only the last of several calls counts. */
  redrawSoon(draw: () => void): void {
    cancelAnimationFrame(this.#frame);
    this.#frame = requestAnimationFrame(() => {
      const { signal } = this.#abortController;
      if (this.isInUse()) document.addEventListener('focusout', () => this.redrawSoon(draw), { once: true, signal });
      else draw();
    });
  }

  override destroy(): void {
    cancelAnimationFrame(this.#frame);
    this.#abortController.abort();
    super.destroy();
  }
}
