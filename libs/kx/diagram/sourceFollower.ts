import type { Change, ChangeType } from './dataChanges.ts';
import type { DiagramOptions } from './diagramOptions.ts';

type SourceEvent = readonly (readonly [ChangeType, Change])[];

/** Listens to changes in a diagram's data source. */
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

  /** Also stops listening to the previous source. */
  follow(source: DiagramOptions['data']): void {
    this.#waiting = undefined;
    for (const type of ['add', 'change', 'remove'] as const) {
      this.#source?.off(type, this.#listeners[type]);
      source?.on(type, this.#listeners[type]);
    }
    this.#source = source;
  }

  /** Use this while a source is loading. Returns a list that collects its changes, instead of passing them on. */
  collect(source: DiagramOptions['data']): SourceEvent {
    this.follow(source);
    this.#waiting = [];
    return this.#waiting;
  }
}
