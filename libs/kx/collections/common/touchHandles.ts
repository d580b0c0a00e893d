import { EdgeScroll, type ScrollableView } from '../../widget/gestures/edgeScroll.ts';
import { followPointer } from '../../widget/gestures/followPointer.ts';
import './touchHandles.css';

export type HandleEnd = 'start' | 'end';

interface SelectionDrag {
  readonly view: ScrollableView;
  /**
   * Returns a function that extends the selection from its other end to the pointer. Undefined if nothing is selected.
   */
  begin(end: HandleEnd): ((event: PointerEvent) => void) | undefined;
  /** Called when the drag has ended. */
  end(): void;
}

function createHandle() {
  const [area, dot] = [document.createElement('div'), document.createElement('div')];
  area.className = 'kx-touch-handle';
  dot.role = 'button';
  area.append(dot);
  return { area, dot };
}

/**
 * Dots at both ends of the selection that users drag to extend it on touch screens, where dragging the rows or cells
 * scrolls. The collection positions them.
 */
export class TouchHandles {
  readonly start = createHandle();
  readonly end = createHandle();
  /** Ends the current drag. */
  #endDrag: (() => void) | undefined;

  constructor(private readonly selectionDrag: SelectionDrag) {
    for (const end of ['start', 'end'] as const) {
      this[end].area.addEventListener('pointerdown', (event) => this.#press(end, event));
    }
  }

  /** Whether the user is dragging a handle. Removing it from the document would end the drag. */
  get isDragging(): boolean {
    return this.#endDrag !== undefined;
  }

  stop(): void {
    this.#endDrag?.();
  }

  #press(end: HandleEnd, event: PointerEvent): void {
    const extendSelection = this.#endDrag ? undefined : this.selectionDrag.begin(end);
    if (!extendSelection) return;
    // The collection must not handle the press too.
    event.stopPropagation();
    const edges = new EdgeScroll(this.selectionDrag.view, extendSelection);
    const move = (next: PointerEvent) => {
      extendSelection(next);
      edges.move(next);
    };
    const finish = () => {
      edges.stop();
      this.#endDrag = undefined;
      this.#markHeld(false);
      this.selectionDrag.end();
    };
    this.#markHeld(true);
    this.#endDrag = followPointer(event, { move, end: finish });
  }

  #markHeld(isHeld: boolean): void {
    for (const { area } of [this.start, this.end]) area.toggleAttribute('data-held', isHeld);
  }
}
