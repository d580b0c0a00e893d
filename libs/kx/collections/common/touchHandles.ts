import { EdgeScroll, type ScrollableView } from '../../widget/gestures/edgeScroll.ts';
import { followPointer } from '../../widget/gestures/followPointer.ts';
import './touchHandles.css';

export type HandleEnd = 'start' | 'end';

interface Stretching {
  readonly view: ScrollableView;
  /**
   * Returns a function that extends the selection from its other end to the pointer. Undefined if nothing is selected.
   */
  begin(end: HandleEnd): ((event: PointerEvent) => void) | undefined;
  /** Called when the drag has ended. */
  end(): void;
}

function make() {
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
  readonly start = make();
  readonly end = make();
  /** Ends the current drag. */
  #end: (() => void) | undefined;

  constructor(private readonly stretching: Stretching) {
    for (const end of ['start', 'end'] as const) {
      this[end].area.addEventListener('pointerdown', (event) => this.#press(end, event));
    }
  }

  /** Whether the user is dragging a handle. Removing it from the document would end the drag. */
  get isHeld(): boolean {
    return this.#end !== undefined;
  }

  stop(): void {
    this.#end?.();
  }

  #press(end: HandleEnd, event: PointerEvent): void {
    const stretch = this.#end ? undefined : this.stretching.begin(end);
    if (!stretch) return;
    // The collection must not handle the press too.
    event.stopPropagation();
    const edges = new EdgeScroll(this.stretching.view, stretch);
    const move = (next: PointerEvent) => {
      stretch(next);
      edges.move(next);
    };
    const finish = () => {
      edges.stop();
      this.#end = undefined;
      this.#markHeld(false);
      this.stretching.end();
    };
    this.#markHeld(true);
    this.#end = followPointer(event, { move, end: finish });
  }

  #markHeld(isHeld: boolean): void {
    for (const { area } of [this.start, this.end]) area.toggleAttribute('data-held', isHeld);
  }
}
