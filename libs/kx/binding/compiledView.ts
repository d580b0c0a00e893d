import { findRepresentative } from '../elements/movedNodeMarkers.ts';
import { type Binding, type BindingSite, Scope } from './bindingSite.ts';
import { attachScope } from './context.ts';
import type { BindingContext } from './expression/index.ts';
import type { View, ViewCopy } from './view.ts';
import { Walk } from './walk.ts';

/** Nodes that are bound together, and whose bindings end together. */
export class BoundNodes {
  readonly #bindings: Binding[] = [];

  constructor(
    /** Top-level nodes, which contain all others. */
    protected readonly roots: readonly ChildNode[],
    private readonly nodes: readonly Node[],
    private readonly sites: readonly BindingSite[],
  ) {}

  /** Binds the nodes and attaches their scope, so that `contextFor` and `cleanNode` work for them. */
  bind(context: BindingContext): () => void {
    const scope = new Scope(this.nodes, context, this.#bindings, undefined);
    // Must run before the sites are bound, because an element that provides values attaches its own scope.
    for (const root of this.roots) attachScope(root, scope);
    this.#bindSites(scope);
    return () => this.end();
  }

  /** Binds the nodes inside a view that is already bound. The nodes don't get a scope of their own. */
  bindInside(context: BindingContext, host: Element | undefined): void {
    this.#bindSites(new Scope(this.nodes, context, this.#bindings, host));
  }

  end(): void {
    for (const binding of this.#bindings) binding.dispose();
    this.#bindings.length = 0;
  }

  #bindSites(scope: Scope): void {
    for (const site of this.sites) site.bind(scope);
  }
}

/** A view with its bindings, and the path to their nodes in each copy. */
export class CompiledView implements View {
  readonly #walk: Walk;

  constructor(
    private readonly content: DocumentFragment,
    private readonly sites: readonly BindingSite[],
  ) {
    this.#walk = walkTo(content, sites);
  }

  copy(): BoundCopy {
    const content = document.importNode(this.content, true);
    return new BoundCopy(content, this.#walk.findNodes(content), this.sites);
  }
}

export class BoundCopy extends BoundNodes implements ViewCopy {
  constructor(
    readonly content: DocumentFragment,
    nodes: readonly Node[],
    sites: readonly BindingSite[],
  ) {
    super([...content.childNodes], nodes, sites);
  }

  get last(): ChildNode | undefined {
    return this.roots.at(-1);
  }

  /** Whether each top-level node is in this parent, or is represented there by a placeholder or a cell. */
  isPresentIn(parent: Node | null): boolean {
    return this.roots.every((root) => findRepresentative(root, parent) !== undefined);
  }

  contains(node: Node): boolean {
    return this.roots.some((root) => root.contains(node));
  }

  /**
   * Returns the first node of this parent that belongs to the copy, or that represents one of its nodes, such as the
   * placeholder of an open popup.
   */
  firstIn(parent: Node | null): ChildNode | undefined {
    for (const root of this.roots) {
      const found = findRepresentative(root, parent);
      if (found) return found;
    }
    return undefined;
  }

  /** Removes the nodes before their bindings end, because a field commits unfinished input when it leaves the page. */
  remove(): void {
    this.detach();
    this.end();
  }

  /** Removes the nodes from wherever they are, with everything inserted between them. Returns them in a fragment. */
  detach(): DocumentFragment {
    for (const [index, root] of this.roots.entries()) {
      const next = this.roots[index + 1];
      this.content.append(root, ...shownBetween(root, next));
    }
    return this.content;
  }
}

/**
 * Returns the nodes that a block currently shows between its two comments. Empty if `start` and `end` aren't the
 * comments of a block.
 */
function shownBetween(start: Node, end: Node | undefined): readonly Node[] {
  const nodes: Node[] = [];
  if (!(start instanceof Comment && end instanceof Comment)) return nodes;
  for (let node = start.nextSibling; node && node !== end; node = node.nextSibling) nodes.push(node);
  return nodes;
}

/** Gives each site the index of its node, and returns the path to these nodes in each copy. */
export function walkTo(root: Node, sites: readonly BindingSite[]): Walk {
  const all = sites.flatMap(withInner);
  const nodes = all.map(({ node }) => node);
  const walk = new Walk(root, nodes);
  for (const site of all) site.index = walk.indexOf(site.node);
  return walk;
}

const withInner = (site: BindingSite): readonly BindingSite[] => [site, ...site.inner.flatMap(withInner)];
