import { observable, type ReadonlyObservable } from 'kxs/kxobservable';
import { state } from 'vkcore';
import type { LayoutField } from '../layout/layoutField.ts';

/** The parts of the queue that tell of one type's records. */
export interface QueueFollower {
  /** Writes wait, or wait no longer. */
  onWaiting?(): void;
  /** The server has made something of them. */
  onProcessed?(processed: NonNullable<state.State['ptq']['processed']>[string]): void;
}

/** What lasts as long as the user is at one state of a screen: all that is followed in it ends with it. */
export class ScreenVisit {
  readonly #ended = new AbortController();

  constructor(readonly stateId: string) {}

  /** To be asked after each wait. */
  get isOver(): boolean {
    return this.#ended.signal.aborted;
  }

  get ended(): AbortSignal {
    return this.#ended.signal;
  }

  end(): void {
    this.#ended.abort();
  }

  /** Hands over what ends a subscription, a timer or a part of the screen. It is called at once when the visit is over. */
  own(...ends: readonly (() => void)[]): void {
    for (const end of ends) {
      if (this.isOver) end();
      else this.#ended.signal.addEventListener('abort', end);
    }
  }

  /** As `state.follow`. */
  follow<Selected>(select: (state: state.State) => Selected, listener: (selected: Selected) => void): void {
    this.own(state.follow(select, listener));
  }

  observe<Selected>(select: (state: state.State) => Selected): ReadonlyObservable<Selected> {
    const selected = observable(select(state.store.getState()));
    this.follow(select, (value) => {
      selected.value = value;
    });
    return selected;
  }

  /** Lists of values arrive one by one, on a page with dozens of them. Tells once a frame which have, or will not come. */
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
        // One that depends on a value of the record stands under that value, too, which can change.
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
    this.own(() => cancelAnimationFrame(frame));
  }

  followQueue(objectName: string, { onWaiting, onProcessed }: QueueFollower): void {
    if (onWaiting) this.follow(({ ptq }) => ptq.transactions?.data, onWaiting);
    if (onProcessed) {
      this.follow(
        ({ ptq }) => ptq.processed?.[objectName],
        (processed) => processed && onProcessed(processed),
      );
    }
  }
}
