import type { BindingContext } from './expression/index.ts';

/** Compiled markup that can be shown any number of times. `compileView(nodes)` creates one. */
export interface View {
  copy(): ViewCopy;
}

/** One copy of a view. Insert its content, then bind it, or the other way round. */
export interface ViewCopy {
  readonly content: DocumentFragment;
  /** Binds all expressions to the context. Returns a function that ends the bindings and keeps the nodes. */
  bind(context: BindingContext): () => void;
}
