import type { ContainerNode } from 'preact';

const containers = new WeakMap<Node, FloatingContainer>();

/**
 * Container for rendered nodes that the caller moves elsewhere. Nodes that are rendered later are added next to them.
 */
export class FloatingContainer implements ContainerNode {
  readonly nodeType = Node.DOCUMENT_FRAGMENT_NODE;
  readonly parentNode = null;
  /** Contains the nodes until the caller moves them. */
  readonly #content = document.createDocumentFragment();
  #nodes: Node[] = [];

  /** Returns all containers whose nodes are inside `root`. */
  static *findInside(root: Node): Iterable<FloatingContainer> {
    const walker = document.createTreeWalker(root);
    for (let node: Node | null = root; node; node = walker.nextNode()) {
      const container = containers.get(node);
      if (container) yield container;
    }
  }

  get childNodes(): readonly Node[] {
    this.#nodes = this.#nodes.filter((node) => node.parentNode);
    return this.#nodes;
  }

  get firstChild(): Node | null {
    return this.childNodes[0] ?? null;
  }

  insertBefore(node: Node, before: Node | null): Node {
    const nodes = this.childNodes.filter((other) => other !== node);
    const index = before ? nodes.indexOf(before) : nodes.length;
    const next = before ?? nodes.at(-1)?.nextSibling ?? null;
    const parent = (before ?? nodes.at(-1))?.parentNode ?? this.#content;
    this.#nodes = nodes.toSpliced(index, 0, node);
    containers.set(node, this);
    return parent.insertBefore(node, next);
  }

  appendChild(node: Node): Node {
    return this.insertBefore(node, null);
  }

  removeChild(node: Node): Node {
    node.parentNode?.removeChild(node);
    return node;
  }
}
