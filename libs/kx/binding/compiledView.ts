import { standInOf } from '../elements/leftPlaces.ts';
import { attachScope } from './context.ts';
import type { BindingContext } from './expression/index.ts';
import { type Binding, type Place, Scope } from './place.ts';
import type { View, ViewCopy } from './view.ts';
import { Walk } from './walk.ts';

/** Nodes that are bound together, and end together. */
export class BoundNodes {
  readonly #bindings: Binding[] = [];

  constructor(
    /** Those that hold all others. */
    protected readonly roots: readonly ChildNode[],
    private readonly nodes: readonly Node[],
    private readonly places: readonly Place[],
  ) {}

  /** For nodes that others get to see, who may ask for their context or have a part of them cleaned. */
  bind(context: BindingContext): () => void {
    const scope = new Scope(this.nodes, context, this.#bindings, undefined);
    // Before the places are bound: an element that provides values has a scope of its own.
    for (const root of this.roots) attachScope(root, scope);
    this.#bindPlaces(scope);
    return () => this.end();
  }

  /** For nodes in a view that is bound already. */
  bindInside(context: BindingContext, host: Element | undefined): void {
    this.#bindPlaces(new Scope(this.nodes, context, this.#bindings, host));
  }

  end(): void {
    for (const binding of this.#bindings) binding.dispose();
    this.#bindings.length = 0;
  }

  #bindPlaces(scope: Scope): void {
    for (const place of this.places) place.bind(scope);
  }
}

/** The places of a view, and the way to them in each copy. */
export class CompiledView implements View {
  readonly #walk: Walk;

  constructor(
    private readonly content: DocumentFragment,
    private readonly places: readonly Place[],
  ) {
    this.#walk = walkTo(content, places);
  }

  copy(): BoundCopy {
    const content = document.importNode(this.content, true);
    return new BoundCopy(content, this.#walk.follow(content), this.places);
  }
}

export class BoundCopy extends BoundNodes implements ViewCopy {
  constructor(
    readonly content: DocumentFragment,
    nodes: readonly Node[],
    places: readonly Place[],
  ) {
    super([...content.childNodes], nodes, places);
  }

  get last(): ChildNode | undefined {
    return this.roots.at(-1);
  }

  /** Whether all nodes have their place there, also those that a component shows elsewhere or in cells of their own. */
  standsIn(parent: Node | null): boolean {
    return this.roots.every((root) => standInOf(root, parent) !== undefined);
  }

  holds(node: Node): boolean {
    return this.roots.some((root) => root.contains(node));
  }

  /** Where the copy begins there. An open popup, for one, stands elsewhere. */
  firstIn(parent: Node | null): ChildNode | undefined {
    for (const root of this.roots) {
      const found = standInOf(root, parent);
      if (found) return found;
    }
    return undefined;
  }

  /** Takes the nodes out of wherever they stand, with all that was put between them. */
  take(): DocumentFragment {
    for (const [index, root] of this.roots.entries()) {
      const next = this.roots[index + 1];
      this.content.append(root, ...shownBetween(root, next));
    }
    return this.content;
  }
}

/** What a block shows at a time between its two comments, when these are the nodes. */
function shownBetween(start: Node, end: Node | undefined): readonly Node[] {
  const nodes: Node[] = [];
  if (!(start instanceof Comment && end instanceof Comment)) return nodes;
  for (let node = start.nextSibling; node && node !== end; node = node.nextSibling) nodes.push(node);
  return nodes;
}

/** Gives each place its index, and the way on which all their nodes are found again in a copy. */
export function walkTo(root: Node, places: readonly Place[]): Walk {
  const all = places.flatMap(withInner);
  const nodes = all.map(({ node }) => node);
  const walk = new Walk(root, nodes);
  for (const place of all) place.index = walk.indexOf(place.node);
  return walk;
}

const withInner = (place: Place): readonly Place[] => [place, ...place.inner.flatMap(withInner)];
