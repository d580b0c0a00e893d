import { EdgeScroll, type HeldView } from '../../widget/gestures/edgeScroll.ts';
import { followPointer } from '../../widget/gestures/followPointer.ts';
import './touchHandles.css';

export type HandleEnd = 'start' | 'end';

interface Stretching {
  readonly view: HeldView;
  /** Returns what stretches the selection from its other end to the pointer. Undefined when nothing is selected. */
  begin(end: HandleEnd): ((event: PointerEvent) => void) | undefined;
  /** Called when the finger has gone. */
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
 * Dots at both ends of what is selected, by which fingers stretch it, since a finger on the rows or cells themselves scrolls. The
 * collection puts them in their places.
 */
export class TouchHandles {
  readonly start = make();
  readonly end = make();
  /** Ends what is under way. */
  #end: (() => void) | undefined;

  constructor(private readonly stretching: Stretching) {
    for (const end of ['start', 'end'] as const) {
      this[end].area.addEventListener('pointerdown', (event) => this.#press(end, event));
    }
  }

  /** The finger would lose the collection if its handle left the page. */
  get isHeld(): boolean {
    return this.#end !== undefined;
  }

  stop(): void {
    this.#end?.();
  }

  #press(end: HandleEnd, event: PointerEvent): void {
    const stretch = this.#end ? undefined : this.stretching.begin(end);
    if (!stretch) return;
    // What lies below must not take the press for its own.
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
