import { Component, createElement, type VNode } from 'preact';
import type { SlotAssigned } from '../elements/slots.ts';

/** Is told where a node goes. */
export interface NodeOwner {
  placed(node: Node): void;
  /** No place in any tree has the node any more. */
  unplaced(node: Node): void;
}

let count = 0;

/** What the trees know of a node that none of them made. */
class NodeEntry {
  /** Stands in the tree for the name of an element. */
  readonly id = `@kx_s${count++}`;
  /** The place that has the node. */
  holder: ExistingNode | undefined;
}

const entries = new WeakMap<Node, NodeEntry>();

function entryOf(node: Node): NodeEntry {
  let entry = entries.get(node);
  if (!entry) {
    entry = new NodeEntry();
    entries.set(node, entry);
  }
  return entry;
}

interface ExistingNodeProps {
  readonly node: Node & SlotAssigned;
  readonly owner: NodeOwner | undefined;
}

class ExistingNode extends Component<ExistingNodeProps> {
  readonly #entry = entryOf(this.props.node);
  #isPlaced = false;

  override render(): VNode {
    const { node } = this.props;
    const { id } = this.#entry;
    if (!this.#isPlaced) {
      this.#isPlaced = true;
      this.#entry.holder = this;
      // Its slot was one of the component that places it here. To a component in whose content it now stands, it has none.
      node.__kx_slots = '';
      giveAsElement(id, node);
    }
    return createElement(id, { key: id });
  }

  override componentDidMount(): void {
    this.props.owner?.placed(this.props.node);
  }

  override componentWillUnmount(): void {
    const { node, owner } = this.props;
    const entry = this.#entry;
    if (entry.holder !== this) {
      keepFromRemoval(node);
      return;
    }
    entry.holder = undefined;
    allowRemoval(node);
    if (!owner) return;
    queueMicrotask(() => {
      if (!entry.holder) owner.unplaced(node);
    });
  }
}

/** The renderer only shows elements that it creates. The next one that it wants to create is this node. */
function giveAsElement(name: string, node: Node): void {
  Object.defineProperty(document, 'createElementNS', {
    configurable: true,
    value(namespace: string | null, tag: string, options?: ElementCreationOptions): Node {
      Reflect.deleteProperty(document, 'createElementNS');
      return tag === name ? node : document.createElementNS(namespace, tag, options);
    },
  });
}

/** A place that lost the node to another one is going, and the renderer would take the node out of the new place. */
function keepFromRemoval(node: Node): void {
  Object.defineProperty(node, 'remove', { configurable: true, value() {} });
  queueMicrotask(() => allowRemoval(node));
}

function allowRemoval(node: Node): void {
  Reflect.deleteProperty(node, 'remove');
}

/** Shows a node in a tree that did not make it: the node itself, with all that belongs to it. */
export function showNode(node: Node, owner?: NodeOwner): VNode<ExistingNodeProps> {
  return createElement(ExistingNode, { key: entryOf(node).id, node, owner });
}
