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

  bind(context: BindingContext, host?: Element): () => void {
    const scope = new Scope(this.nodes, context, this.#bindings, host);
    for (const root of this.roots) attachScope(root, scope);
    for (const place of this.places) place.bind(scope);
    return () => this.end();
  }

  end(): void {
    for (const binding of this.#bindings) binding.dispose();
    this.#bindings.length = 0;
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

  get first(): ChildNode | undefined {
    return this.roots[0];
  }

  get last(): ChildNode | undefined {
    return this.roots.at(-1);
  }

  /** Takes the nodes out of where they stand, with all that was put between them. */
  take(): DocumentFragment {
    const { content, last } = this;
    for (let node = this.first; node; ) {
      const next: ChildNode | null = node === last ? null : node.nextSibling;
      content.append(node);
      node = next ?? undefined;
    }
    return content;
  }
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
