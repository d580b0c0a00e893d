/*
 * Adds a copy of the compiled view to a block when a test becomes true, and takes it away when the
 * test becomes false. `ConditionSite` keeps what is the same for each use of the view, and starts
 * a `ConditionBinding` for the scope it is bound in. The content has no bindings while the test is
 * false, because each change to true makes and binds a new copy.
 */
import { type Scope, ValueBinding } from './bindingSite.ts';
import { type Block, BlockSite } from './block.ts';
import type { BoundCopy, CompiledView } from './compiledView.ts';
import type { Evaluator } from './expression/index.ts';

/** Shows the content of a `kx-bind-if` while its test is true. */
export class ConditionSite extends BlockSite {
  constructor(
    block: Block,
    private readonly evaluate: Evaluator,
    private readonly view: CompiledView,
  ) {
    super(block);
  }

  protected override bindBlock(block: Block, scope: Scope): void {
    scope.startContainer(new ConditionBinding(block, scope, this.evaluate, this.view));
  }
}

class ConditionBinding extends ValueBinding<Comment, boolean> {
  #shownCopy: BoundCopy | undefined;

  constructor(
    private readonly block: Block,
    private readonly scope: Scope,
    evaluate: Evaluator,
    private readonly view: CompiledView,
  ) {
    super(block.start, scope.context, evaluate);
  }

  protected override convert(value: unknown): boolean {
    return Boolean(value);
  }

  protected override apply(isShown: boolean): void {
    // The copy itself records what is shown. If the test goes from 1 to 2, both convert to true,
    // so the present copy stays with its state.
    if (isShown === (this.#shownCopy !== undefined)) return;
    if (isShown) {
      this.#shownCopy = this.view.copy();
      this.#shownCopy.bindInside(this.context, this.scope.host);
      this.block.append(this.#shownCopy.content);
    } else {
      this.#shownCopy?.remove();
      this.#shownCopy = undefined;
    }
  }

  override dispose(): void {
    super.dispose();
    this.#shownCopy?.end();
  }
}
