import type { Change, ChangeType } from './dataChanges.ts';
import type { DiagramOptions } from './diagramOptions.ts';

type SourceChanges = readonly (readonly [ChangeType, Change])[];

/** Listens to changes in a diagram's data source. */
export class SourceFollower {
  readonly #listeners: Readonly<Record<ChangeType, (event: Change) => void>>;
  #source: DiagramOptions['data'];
  #collectedChanges: [ChangeType, Change][] | undefined;

  constructor(onChange: (type: ChangeType, event: Change) => void) {
    const listenTo = (type: ChangeType) => (event: Change) => {
      if (this.#collectedChanges) this.#collectedChanges.push([type, event]);
      else onChange(type, event);
    };
    this.#listeners = { add: listenTo('add'), change: listenTo('change'), remove: listenTo('remove') };
  }

  /** Listens to this source instead of the previous one. */
  follow(source: DiagramOptions['data']): void {
    this.#collectedChanges = undefined;
    for (const type of ['add', 'change', 'remove'] as const) {
      this.#source?.off(type, this.#listeners[type]);
      source?.on(type, this.#listeners[type]);
    }
    this.#source = source;
  }

  /**
   * Follows a source that is still loading. Its changes are collected in the returned list instead of being reported.
   */
  collect(source: DiagramOptions['data']): SourceChanges {
    this.follow(source);
    this.#collectedChanges = [];
    return this.#collectedChanges;
  }
}
