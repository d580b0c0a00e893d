interface Step {
  /** Index of the start node among the nodes already found. */
  readonly from: number;
  readonly isInside: boolean;
  /** Number of siblings to skip. */
  readonly skipCount: number;
}

/** Shortest path to certain nodes, computed once and followed in each copy of a view. */
export class Walk {
  readonly #steps: Step[] = [];
  readonly #indexes = new Map<Node, number>();

  constructor(root: Node, targets: Iterable<Node>) {
    const nodesOnPaths = new Set<Node>([root]);
    for (const node of targets) {
      for (let step: Node | null = node; step && !nodesOnPaths.has(step); step = step.parentNode)
        nodesOnPaths.add(step);
    }
    this.#indexes.set(root, 0);
    this.#plan(root, 0, nodesOnPaths);
  }

  indexOf(node: Node): number {
    return this.#indexes.get(node) ?? 0;
  }

  /** Returns the nodes of a copy, each at the index of its original. */
  findNodes(root: Node): readonly Node[] {
    const found = [root];
    for (const { from, isInside, skipCount } of this.#steps) {
      let node = isInside ? found[from]?.firstChild : found[from];
      for (let count = skipCount; count > 0; count--) node = node?.nextSibling;
      if (!node) throw new Error('The copy of a view differs from the view');
      found.push(node);
    }
    return found;
  }

  #plan(parent: Node, parentIndex: number, nodesOnPaths: ReadonlySet<Node>): void {
    let from = parentIndex;
    let isInside = true;
    let skipCount = 0;
    for (const child of parent.childNodes) {
      if (nodesOnPaths.has(child)) {
        this.#steps.push({ from, isInside, skipCount });
        from = this.#steps.length;
        isInside = false;
        skipCount = 0;
        this.#indexes.set(child, from);
        this.#plan(child, from, nodesOnPaths);
      }
      skipCount++;
    }
  }
}
