/*
 * Puts off compiling and binding the content of a `kx-defer` element until the element is
 * activated. If that happened before `bind`, the content is added at once; otherwise `bind` leaves
 * a callback on the element.
 */
import { BindingSite, type Scope } from './bindingSite.ts';
import type { CompiledView } from './compiledView.ts';
import { DeferElement } from './deferElement.ts';

/** A `kx-defer` element. Its content isn't compiled until it is shown. */
export class DeferSite extends BindingSite {
  #view: CompiledView | undefined;

  constructor(
    node: Element,
    private readonly compile: () => CompiledView,
  ) {
    super(node);
  }

  override bind(scope: Scope): void {
    const element = scope.nodes[this.index];
    if (!(element instanceof DeferElement)) return;
    // Before activation there is only the callback to withdraw, so that a later activation can't
    // bind content to an ended scope.
    let disposeContent = () => {
      element._activateSubtree = undefined;
    };
    // The wrapper looks up `disposeContent` when it is called, because `activate` replaces it.
    scope.bindings.push({ target: element, dispose: () => disposeContent() });
    const activate = () => {
      this.#view ??= this.compile();
      const copy = this.#view.copy();
      copy.bindInside(scope.context, scope.host);
      disposeContent = () => copy.end();
      element.append(copy.content);
    };
    if (element._shown) activate();
    else element._activateSubtree = activate;
  }
}
