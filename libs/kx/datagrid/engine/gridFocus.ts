import { mayFocusBeInPopupOf } from '../../kernel/dom/logicalTree.ts';
import type { GridActive } from './gridActive.ts';
import type { GridEditing } from './gridEditing.ts';
import type { GridHost } from './host.ts';
import type { GridPart } from './parts.ts';

/** Maximum time that the focus needs to move to another place in the grid, in milliseconds. */
const focusMoveTimeout = 100;

/** Makes the grid a single stop for the Tab key, and ends editing when the user leaves the grid. */
export class GridFocus implements GridPart {
  #leaveTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(
    private readonly host: GridHost,
    private readonly active: GridActive,
    private readonly editing: GridEditing,
  ) {}

  attach(ended: AbortSignal): void {
    const { root } = this.host;
    root.addEventListener('focusin', (event) => this.#handleFocusIn(event), { signal: ended });
    root.addEventListener('focusout', (event) => this.#handleFocusOut(event), { signal: ended });
    ended.addEventListener('abort', () => clearTimeout(this.#leaveTimer));
  }

  #handleFocusIn({ target, relatedTarget }: FocusEvent): void {
    clearTimeout(this.#leaveTimer);
    // Otherwise the Tab key would lead back from the active cell to the scroller around it.
    this.host.frame.databody.tabIndex = -1;
    if (target instanceof Node) this.editing.handleFocus(target);
    if (!this.#isInside(relatedTarget) && !this.editing.cell) this.editing.reportMode();
  }

  #handleFocusOut({ target, relatedTarget }: FocusEvent): void {
    const { frame } = this.host;
    if (this.#isInside(relatedTarget)) return;
    frame.databody.tabIndex = 0;
    clearTimeout(this.#leaveTimer);
    const isDisabled = target instanceof Element && target.matches(':disabled');
    this.#leaveTimer = setTimeout(() => this.#checkWhetherUserLeft(isDisabled), focusMoveTimeout);
  }

  /** `isDisabled` is true if the focus was lost because the field was disabled. */
  #checkWhetherUserLeft(isDisabled: boolean): void {
    const { root } = this.host;
    const { activeElement } = document;
    if (this.#isInside(activeElement)) return;
    // Popups that a cell opens belong to the grid, for example a calendar.
    if (mayFocusBeInPopupOf(root)) {
      this.#leaveTimer = setTimeout(() => this.#checkWhetherUserLeft(isDisabled), focusMoveTimeout);
      return;
    }
    this.active.releaseFocus();
    this.editing.leaveControls({ keepsFocus: true });
    const isFocusLost = isDisabled && activeElement === document.body;
    void this.editing.end({ onEnd: () => isFocusLost && this.active.focus() });
  }

  #isInside(target: EventTarget | null): boolean {
    return target instanceof Node && this.host.root.contains(target);
  }
}
