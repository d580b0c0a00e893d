import type { MutationDetail, ProviderEvent } from './events.ts';
import { KeyAwareSet } from './keys/keyAwareSet.ts';

/**
 * Forwards the mutations of a provider. Applications often move a row in two steps: they take it out of an array, and
 * insert it again. These steps are forwarded as one change. Otherwise, the row would count as deleted, and lose its
 * selection and the user's input.
 */
export class MoveJoiner {
  /** The last change, if it has only removed rows. The next one may add them elsewhere. */
  #removal: MutationDetail | undefined;

  constructor(private readonly forward: (detail: MutationDetail) => void) {}

  readonly handleEvent = ({ detail }: ProviderEvent<MutationDetail>): void => {
    if (detail) this.handle(detail);
  };

  handle(detail: MutationDetail): void {
    const removal = this.#removal;
    if (removal && hasMovedRow(removal, detail)) {
      this.#removal = undefined;
      this.forward({ ...removal, add: detail.add });
      return;
    }
    this.flush();
    if (!detail.remove || detail.add || detail.update) {
      this.forward(detail);
      return;
    }
    this.#removal = detail;
    queueMicrotask(() => this.#removal === detail && this.flush());
  }

  /** Forwards a removal immediately. Otherwise, it's forwarded at the end of the current task. */
  flush(): void {
    const removal = this.#removal;
    this.#removal = undefined;
    if (removal) this.forward(removal);
  }

  drop(): void {
    this.#removal = undefined;
  }
}

/** Whether a change only adds rows, and at least one of them was removed by the previous change. */
function hasMovedRow({ remove: removed }: MutationDetail, { remove, add, update }: MutationDetail): boolean {
  if (remove || update || !add) return false;
  const removedKeys = new KeyAwareSet(removed?.keys);
  return [...add.keys].some((key) => removedKeys.has(key));
}
