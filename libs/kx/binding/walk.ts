interface Step {
  /** Index of the node to start from, among those found before. */
  readonly from: number;
  readonly isInside: boolean;
  /** Siblings to pass. */
  readonly passed: number;
}

/** The shortest way to certain nodes, found out once and walked in every copy of a view. */
export class Walk {
  readonly #steps: Step[] = [];
  readonly #indexes = new Map<Node, number>();

  constructor(root: Node, wanted: Iterable<Node>) {
    const needed = new Set<Node>([root]);
    for (const node of wanted) {
      for (let step: Node | null = node; step && !needed.has(step); step = step.parentNode) needed.add(step);
    }
    this.#indexes.set(root, 0);
    this.#plan(root, 0, needed);
  }

  indexOf(node: Node): number {
    return this.#indexes.get(node) ?? 0;
  }

  /** The nodes of a copy, each at the index of the one that it is a copy of. */
  follow(root: Node): readonly Node[] {
    const found = [root];
    for (const { from, isInside, passed } of this.#steps) {
      let node = isInside ? found[from]?.firstChild : found[from];
      for (let count = passed; count > 0; count--) node = node?.nextSibling;
      if (!node) throw new Error('The copy of a view differs from the view');
      found.push(node);
    }
    return found;
  }

  #plan(parent: Node, parentIndex: number, needed: ReadonlySet<Node>): void {
    let from = parentIndex;
    let isInside = true;
    let passed = 0;
    for (const child of parent.childNodes) {
      if (needed.has(child)) {
        this.#steps.push({ from, isInside, passed });
        from = this.#steps.length;
        isInside = false;
        passed = 0;
        this.#indexes.set(child, from);
        this.#plan(child, from, needed);
      }
      passed++;
    }
  }
}
