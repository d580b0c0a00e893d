import type { BindingContext } from './expression/index.ts';

/** A markup whose bindings were read once, to be shown any number of times. `compileView(nodes)` makes one. */
export interface View {
  copy(): ViewCopy;
}

/** One showing of a view: put its content where it belongs, then bind it, or the other way round. */
export interface ViewCopy {
  readonly content: DocumentFragment;
  /** Ties all expressions to the context. Returns a function that ends it; the nodes stay. */
  bind(context: BindingContext): () => void;
}
