import type { Change, ChangeType } from './dataChanges.ts';
import type { DiagramOptions } from './diagramOptions.ts';

type Heard = readonly (readonly [ChangeType, Change])[];

/** Observes changes in the source of a diagram. */
export class SourceFollower {
  readonly #listeners: Readonly<Record<ChangeType, (event: Change) => void>>;
  #source: DiagramOptions['data'];
  #waiting: [ChangeType, Change][] | undefined;

  constructor(onChange: (type: ChangeType, event: Change) => void) {
    const listenTo = (type: ChangeType) => (event: Change) => {
      if (this.#waiting) this.#waiting.push([type, event]);
      else onChange(type, event);
    };
    this.#listeners = { add: listenTo('add'), change: listenTo('change'), remove: listenTo('remove') };
  }

  /** Leaves the source that it has followed so far. */
  follow(source: DiagramOptions['data']): void {
    this.#waiting = undefined;
    for (const type of ['add', 'change', 'remove'] as const) {
      this.#source?.off(type, this.#listeners[type]);
      source?.on(type, this.#listeners[type]);
    }
    this.#source = source;
  }

  /** For a source that is still loading. Returns what it tells meanwhile: nobody else hears of that. */
  collect(source: DiagramOptions['data']): Heard {
    this.follow(source);
    this.#waiting = [];
    return this.#waiting;
  }
}
