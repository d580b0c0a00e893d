import { Component, createElement, type VNode } from 'preact';
import type { SlotAssigned } from '../elements/slots.ts';

/** Is notified when trees place a node or remove it. */
export interface NodeOwner {
  placed(node: Node): void;
  /** Called when the node is no longer in any tree. */
  unplaced(node: Node): void;
}

let count = 0;

/** Data about a node that the renderer didn't create. */
class NodeEntry {
  /** Used as the element name in the tree. */
  readonly id = `@kx_s${count++}`;
  /** Component that currently shows the node. */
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
      // The node's slot applied to the component that places the node here. If the node becomes the content of another
      // component, it belongs to the default slot there.
      node.__kx_slots = '';
      returnFromNextCreate(id, node);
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
      preventRemoval(node);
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

/**
 * The renderer only shows elements that it creates itself. When it next creates an element with this name, it gets this
 * node instead.
 */
function returnFromNextCreate(name: string, node: Node): void {
  Object.defineProperty(document, 'createElementNS', {
    configurable: true,
    value(namespace: string | null, tag: string, options?: ElementCreationOptions): Node {
      Reflect.deleteProperty(document, 'createElementNS');
      return tag === name ? node : document.createElementNS(namespace, tag, options);
    },
  });
}

/**
 * Prevents the renderer from removing a node from its new place, when it unmounts the component that showed the node
 * before.
 */
function preventRemoval(node: Node): void {
  Object.defineProperty(node, 'remove', { configurable: true, value() {} });
  queueMicrotask(() => allowRemoval(node));
}

function allowRemoval(node: Node): void {
  Reflect.deleteProperty(node, 'remove');
}

/** Shows an existing node in a tree, without copying it. */
export function showNode(node: Node, owner?: NodeOwner): VNode<ExistingNodeProps> {
  return createElement(ExistingNode, { key: entryOf(node).id, node, owner });
}
