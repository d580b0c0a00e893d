import type { Id } from '../plx/component/contract.ts';
import { KeyAwareSet } from '../providers/keys/keyAwareSet.ts';
import { AllKeySetImpl, type KeySet, KeySetImpl } from '../providers/keys/keySet.ts';
import type { DiagramOptions } from './diagramOptions.ts';

export function toKeySet(expanded: DiagramOptions['expanded']): KeySet {
  if (expanded === 'all') return new AllKeySetImpl();
  return expanded ?? new KeySetImpl();
}

/**
 * Tracks which containers are open. If a container is opened although the `expanded` option already contains it, it
 * stays open when the option changes.
 */
export class Expansion {
  readonly #opened = new KeyAwareSet<Id>();

  isOpen(id: Id, expanded: DiagramOptions['expanded']): boolean {
    return this.#opened.has(id) || toKeySet(expanded).has(id);
  }

  /** Returns the new value of the option. Undefined if nothing has to be redrawn. */
  open(id: Id, expanded: DiagramOptions['expanded']): KeySet | undefined {
    const keys = toKeySet(expanded);
    if (!keys.has(id)) return keys.add([id]);
    if (this.#opened.has(id)) return undefined;
    this.#opened.add(id);
    return keys;
  }

  /** Returns the new value of the option. Undefined if the container is already closed. */
  close(id: Id, expanded: DiagramOptions['expanded']): KeySet | undefined {
    const keys = toKeySet(expanded);
    const wasOpened = this.#opened.delete(id);
    return wasOpened || keys.has(id) ? keys.delete([id]) : undefined;
  }
}
