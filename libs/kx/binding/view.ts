import type { BindingContext } from './expression/index.ts';

/** A markup whose bindings were read once, to be shown any number of times. `compileView(nodes)` makes one. */
export interface View {
  copy(): ViewCopy;
}

/** One showing of a view: put its content where it belongs, then bind it, or the other way round. */
export interface ViewCopy {
  readonly content: DocumentFragment;
  /** Ties all expressions to the context. Gives what ends that; the nodes stay. */
  bind(context: BindingContext): () => void;
}

/** What the composite's view finds in its context, beside its view model as `$data`. */
export interface CompositeContext extends BindingContext {
  readonly $properties: unknown;
  readonly $uniqueId: string;
  readonly $unique: string;
  readonly __kx_composite: HTMLElement;
  /** Nodes of the page by slot, which `kx-bind-slot` and `kx-bind-template-slot` show. */
  readonly __kx_slots: Readonly<Record<string, readonly Node[]>>;
}
