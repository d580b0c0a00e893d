import type { Context } from '../../scene/context.ts';
import type { KeyboardOrder } from '../../scene/keyboardOrder.ts';
import type { ListeningNode } from '../../scene/listeningNode.ts';
import { DomEventFactory } from '../domEventFactory.ts';

const TYPES: ReadonlySet<string> = new Set(['keydown', 'keyup', 'keypress', 'focus', 'focusin', 'focusout', 'blur']);

const phaseOf = (capture: boolean) => (capture ? 'capture' : 'bubble');

/**
 * Listens for keys and focus events on the element around a drawing, since nothing inside the drawing can have the
 * focus. Passes them to the part that has the keyboard focus or, if the parts have no defined order, to all listeners.
 */
export class KeyboardInput {
  readonly #context: Context;
  readonly #order: KeyboardOrder;
  readonly #nodes = new Map<string, Set<ListeningNode>>();
  readonly #listeners = {
    bubble: (event: Event) => this.dispatch(event, false),
    capture: (event: Event) => this.dispatch(event, true),
  };
  /** Focus events that are delivered with the next key, which determines the part that gets the focus. */
  readonly #pendingFocus: { bubble?: Event | undefined; capture?: Event | undefined } = {};
  #listenerController: AbortController | undefined;

  constructor(context: Context, order: KeyboardOrder) {
    this.#context = context;
    this.#order = order;
  }

  static handlesType(type: string): boolean {
    return TYPES.has(type);
  }

  add(node: ListeningNode, type: string, capture: boolean): void {
    const key = `${type}_${capture}`;
    const nodes = this.#nodes.get(key);
    if (nodes) {
      nodes.add(node);
      return;
    }
    this.#nodes.set(key, new Set([node]));
    this.#listenerController ??= new AbortController();
    const { signal } = this.#listenerController;
    this.#context.getContainer().addEventListener(type, this.#listeners[phaseOf(capture)], { capture, signal });
  }

  remove(node: ListeningNode, type: string, capture: boolean): void {
    const key = `${type}_${capture}`;
    const nodes = this.#nodes.get(key);
    if (!nodes?.delete(node) || nodes.size > 0) return;
    this.#nodes.delete(key);
    this.#context.getContainer().removeEventListener(type, this.#listeners[phaseOf(capture)], capture);
  }

  /** Removes all listeners of the node. */
  removeAll(node: ListeningNode): void {
    for (const type of TYPES) for (const capture of [false, true]) this.remove(node, type, capture);
  }

  dispatch(native: Event, capture: boolean): void {
    if (!this.#order.current) {
      for (const node of [...(this.#nodes.get(`${native.type}_${capture}`) ?? [])])
        this.#deliver(native, capture, node);
      return;
    }
    const phase = phaseOf(capture);
    if (native.type === 'focus') {
      this.#pendingFocus[phase] = native;
      return;
    }
    const focus = this.#pendingFocus[phase];
    if (focus) {
      this.#pendingFocus[phase] = undefined;
      if (native instanceof KeyboardEvent) this.#order.enterWithKey(native);
      this.#deliver(focus, capture);
    }
    this.#deliver(native, capture);
  }

  destroy(): void {
    this.#listenerController?.abort();
    this.#nodes.clear();
  }

  #deliver(native: Event, capture: boolean, node: ListeningNode | undefined = this.#order.current): void {
    node?.FireListener(DomEventFactory.newEvent(native, this.#context), capture);
  }
}
