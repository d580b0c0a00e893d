import { disableAllFocusableElements } from '../../../kernel/dom/keyboardFocus.ts';
import { isLogicalAncestorOrSelf } from '../../../kernel/dom/logicalTree.ts';
import { CustomContent } from '../../../plx/component/customContent.ts';

/** What an application draws in a bubble. Users can be at a control in it, which they would lose if it were redrawn. */
export class BubbleContent extends CustomContent {
  readonly #ended = new AbortController();
  #frame = 0;

  /** Its controls are no stops of the Tab key: users go to them from the item. */
  override renderContent(...drawing: Parameters<CustomContent['renderContent']>): boolean {
    const hasContent = super.renderContent(...drawing);
    disableAllFocusableElements(this.getElem());
    return hasContent;
  }

  /** Whether the user is at a control in it, or in a popup of one. */
  isInUse(): boolean {
    const { activeElement } = document;
    return !!activeElement && isLogicalAncestorOrSelf(this.getElem(), activeElement);
  }

  /** Calls `draw` with the next frame, or once the user has left. Only the last of several calls counts. */
  renewSoon(draw: () => void): void {
    cancelAnimationFrame(this.#frame);
    this.#frame = requestAnimationFrame(() => {
      const { signal } = this.#ended;
      if (this.isInUse()) document.addEventListener('focusout', () => this.renewSoon(draw), { once: true, signal });
      else draw();
    });
  }

  override destroy(): void {
    cancelAnimationFrame(this.#frame);
    this.#ended.abort();
    super.destroy();
  }
}
