import type { Attribute } from './attribute.ts';

export class AttributeDependencyNode {
  readonly children: AttributeDependencyNode[] = [];

  constructor(
    /** Name of an attribute. Undefined for the root. */
    readonly data?: string,
  ) {}

  addChild(node: AttributeDependencyNode | undefined): void {
    if (node) this.children.push(node);
  }
}

/** Places attributes below those that they depend on, to set values in an order that the server accepts. */
export class AttributeDependencyTree {
  readonly root = new AttributeDependencyNode();
  readonly #nodes = new Map<string | undefined, AttributeDependencyNode>([[undefined, this.root]]);

  static createAttributeDependencyTree(attributes: ReadonlyMap<string, Attribute>): AttributeDependencyTree {
    const tree = new AttributeDependencyTree();
    const placed = new Set<string>();
    const place = (name: string, parentName: string | undefined) => {
      if (placed.has(name)) return;
      placed.add(name);
      tree.addChild(new AttributeDependencyNode(name), parentName);
    };
    for (const [name, attribute] of attributes) {
      if (placed.has(name)) continue;
      let parentName: string | undefined;
      for (const dependency of listDependencies(attribute).reverse()) {
        place(dependency, parentName);
        parentName = dependency;
      }
      place(name, parentName);
    }
    return tree;
  }

  /** Adds the node to its parent, or to the root if no parent is named. Does nothing if there is no such parent. */
  addChild(node: AttributeDependencyNode, parentName?: string): void {
    const parent = this.#nodes.get(parentName);
    if (!parent) return;
    parent.addChild(node);
    if (!this.#nodes.has(node.data)) this.#nodes.set(node.data, node);
  }

  /** Sets the depth of each attribute. Attributes without dependencies have depth 1. */
  assignLevels(attributes: ReadonlyMap<string, Attribute>): void {
    const walk = (node: AttributeDependencyNode, level: number) => {
      if (node.data !== undefined) attributes.get(node.data)?.setLevel(level);
      for (const child of node.children) walk(child, level + 1);
    };
    walk(this.root, 0);
  }
}

function listDependencies(attribute: Attribute): string[] {
  const names = (attribute.getAttributeDependencies() ?? '').split(',').map((name) => name.trim());
  return names.filter((name) => name && name !== attribute.name);
}
