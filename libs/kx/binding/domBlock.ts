/*
 * Shows nodes that an expression supplies at run time, directly or through a promise. `DomSite`
 * starts a `DomBinding` for the scope, which compiles the supplied nodes and binds a copy to the
 * data that comes with them. The binding remembers the latest value, so that only the promise in
 * use can change what is shown.
 */
import { type Scope, ValueBinding } from './bindingSite.ts';
import { type Block, BlockSite } from './block.ts';
import type { BoundCopy, CompiledView } from './compiledView.ts';
import type { Evaluator } from './expression/index.ts';

/** Nodes to show, and the data for their expressions. */
export interface DomConfig {
  readonly view: Iterable<Node>;
  readonly data?: unknown;
}

type Compile = (nodes: Iterable<Node>) => CompiledView;

/** Shows the content of a `kx-bind-dom`: copies of nodes that the view model provides. */
export class DomSite extends BlockSite {
  constructor(
    block: Block,
    private readonly config: Evaluator,
    private readonly compile: Compile,
  ) {
    super(block);
  }

  protected override bindBlock(block: Block, scope: Scope): void {
    scope.startContainer(new DomBinding(block, scope, this.config, this.compile));
  }
}

/**
 * The type checks come first because `in` throws on primitive values. Only the presence of `view`
 * is tested, not what it holds.
 */
function isConfig(value: unknown): value is DomConfig {
  return typeof value === 'object' && value !== null && 'view' in value;
}

class DomBinding extends ValueBinding<Comment, unknown> {
  #config: unknown;
  #shownCopy: BoundCopy | undefined;

  constructor(
    private readonly block: Block,
    private readonly scope: Scope,
    config: Evaluator,
    private readonly compile: Compile,
  ) {
    super(block.start, scope.context, config);
  }

  protected override convert(value: unknown): unknown {
    return value;
  }

  protected override apply(config: unknown): void {
    this.#config = config;
    // The previous content stays in place while the promise is pending.
    if (config instanceof Promise) {
      void config.then((settled) => {
        // If promise A is followed by B and A settles last, `#config` is B and the result of A is
        // dropped.
        if (this.#config === config) this.#show(settled);
      });
    } else {
      this.#show(config);
    }
  }

  override dispose(): void {
    super.dispose();
    // Makes the check in `apply` fail for a promise that is still pending, so it can't add content
    // after the end.
    this.#config = undefined;
    this.#shownCopy?.end();
  }

  /**
   * Removes the old copy before looking at the new value, so null or anything else without a
   * `view` leaves the block empty.
   */
  #show(config: unknown): void {
    this.#shownCopy?.remove();
    this.#shownCopy = undefined;
    if (!isConfig(config)) return;
    const copy = this.compile(config.view).copy();
    // The nodes can't use the context of the surrounding view, only values that enclosing elements provide.
    copy.bindInside({ $data: config.data, $provided: this.context.$provided }, this.scope.host);
    this.block.append(copy.content);
    this.#shownCopy = copy;
  }
}
