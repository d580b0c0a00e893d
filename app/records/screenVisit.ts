import { observable, type ReadonlyObservable } from 'kxs/kxobservable';
import { state } from 'vkcore';
import type { LayoutField } from '../layout/layoutField.ts';

/** Listeners for queued writes to records of one type. */
export interface QueueFollower {
  /** Called when the list of pending writes changes. */
  onQueueChange?(): void;
  /** Called when the server has processed some of the writes. */
  onProcessed?(processed: NonNullable<state.State['ptq']['processed']>[string]): void;
}

/** The time that the user spends at one state of a screen. Everything that is followed during a visit ends with it. */
export class ScreenVisit {
  readonly #ended = new AbortController();

  constructor(readonly stateId: string) {}

  /** Check this after each `await`. */
  get isOver(): boolean {
    return this.#ended.signal.aborted;
  }

  get ended(): AbortSignal {
    return this.#ended.signal;
  }

  end(): void {
    this.#ended.abort();
  }

  /** Calls the functions when the visit ends, or immediately if it's already over. */
  onEnd(...cleanups: readonly (() => void)[]): void {
    for (const end of cleanups) {
      if (this.isOver) end();
      else this.#ended.signal.addEventListener('abort', end);
    }
  }

  /** Works like `state.follow`, until the visit ends. */
  follow<Selected>(select: (state: state.State) => Selected, listener: (selected: Selected) => void): void {
    this.onEnd(state.follow(select, listener));
  }

  observe<Selected>(select: (state: state.State) => Selected): ReadonlyObservable<Selected> {
    const selected = observable(select(state.store.getState()));
    this.follow(select, (value) => {
      selected.value = value;
    });
    return selected;
  }

  /**
   * Calls `show` once per frame with the fields whose lists of values have arrived or failed. A page may have dozens of
   * lists, which arrive one by one.
   */
  followLists(
    objectName: string,
    fields: readonly LayoutField[],
    show: (arrived: readonly LayoutField[]) => void,
    childName?: string,
  ): void {
    const arrived = new Set<LayoutField>();
    let frame = 0;
    const showArrived = () => {
      frame = 0;
      show([...arrived]);
      arrived.clear();
    };
    for (const field of fields) {
      const path = childName ? `${childName}.${field.name}` : field.name;
      this.follow(
        // A list that depends on another field is stored under a key with that field's value, which can change.
        ({ lov }) => {
          const list = lov[objectName]?.[path];
          return field.parentLovName ? lov[objectName] : (list?.data ?? list?.isLoading);
        },
        () => {
          arrived.add(field);
          frame ||= requestAnimationFrame(showArrived);
        },
      );
    }
    this.onEnd(() => cancelAnimationFrame(frame));
  }

  followQueue(objectName: string, { onQueueChange, onProcessed }: QueueFollower): void {
    if (onQueueChange) this.follow(({ ptq }) => ptq.transactions?.data, onQueueChange);
    if (onProcessed) {
      this.follow(
        ({ ptq }) => ptq.processed?.[objectName],
        (processed) => processed && onProcessed(processed),
      );
    }
  }
}
