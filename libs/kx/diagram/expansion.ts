import type { Id } from '../plx/component/contract.ts';
import { KeyAwareSet } from '../providers/keys/keyAwareSet.ts';
import { AllKeySetImpl, type KeySet, KeySetImpl } from '../providers/keys/keySet.ts';
import type { DiagramOptions } from './diagramOptions.ts';

export function toKeySet(expanded: DiagramOptions['expanded']): KeySet {
  if (expanded === 'all') return new AllKeySetImpl();
  return expanded ?? new KeySetImpl();
}

/** Knows which containers are open: those of the option, and those that were opened past it. */
export class Expansion {
  readonly #opened = new KeyAwareSet<Id>();

  isOpen(id: Id, expanded: DiagramOptions['expanded']): boolean {
    return this.#opened.has(id) || toKeySet(expanded).has(id);
  }

  /** Returns the option from now on; undefined when the container was opened before. */
  open(id: Id, expanded: DiagramOptions['expanded']): KeySet | undefined {
    const keys = toKeySet(expanded);
    if (!keys.has(id)) return keys.add([id]);
    if (this.#opened.has(id)) return undefined;
    this.#opened.add(id);
    return keys;
  }

  /** Returns the option from now on; undefined when the container is closed. */
  close(id: Id, expanded: DiagramOptions['expanded']): KeySet | undefined {
    const keys = toKeySet(expanded);
    const wasOpened = this.#opened.delete(id);
    return wasOpened || keys.has(id) ? keys.delete([id]) : undefined;
  }
}
