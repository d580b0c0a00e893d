/*
 * Fills a template slot in a composite's view and renders it again whenever the slot's data
 * changes. The site starts a binding on the data; each new value removes the shown content and
 * then renders the page's template or, failing that, the default one. Whichever way the content
 * was made, it is kept as a pair of functions, one to end it and one to remove it.
 */
import { type Scope, ValueBinding } from './bindingSite.ts';
import { type Block, BlockSite } from './block.ts';
import type { BoundCopy, CompiledView } from './compiledView.ts';
import { contextFor } from './context.ts';
import type { BindingContext, Evaluator } from './expression/index.ts';
import { renderCallbackEngine, rendersItself } from './hooks.ts';
import { slotNodes } from './slot.ts';
import { templateContext } from './templateContext.ts';

export interface TemplateSlotPlan {
  readonly name: Evaluator;
  readonly data: Evaluator;
  /** Name of the data in the default template. */
  readonly alias: string | undefined;
  /** Default template, shown if the slot is empty. */
  readonly fallback: HTMLTemplateElement | undefined;
  viewOf(template: HTMLTemplateElement): CompiledView;
}

/** Shows the template for a `kx-bind-template-slot`. The template comes from the page, the data from the composite. */
export class TemplateSlotSite extends BlockSite {
  constructor(
    block: Block,
    private readonly plan: TemplateSlotPlan,
  ) {
    super(block);
  }

  protected override bindBlock(block: Block, scope: Scope): void {
    scope.startContainer(new TemplateSlotBinding(block, scope, this.plan));
  }
}

class TemplateSlotBinding extends ValueBinding<Comment, unknown> {
  /**
   * Undefined while the slot shows nothing, which is the case if there is neither a page template
   * nor a default one.
   */
  #shownContent: Pick<BoundCopy, 'end' | 'remove'> | undefined;

  constructor(
    private readonly block: Block,
    private readonly scope: Scope,
    private readonly plan: TemplateSlotPlan,
  ) {
    super(block.start, scope.context, plan.data);
  }

  protected override convert(value: unknown): unknown {
    return value;
  }

  protected override apply(data: unknown): void {
    this.#shownContent?.remove();
    this.#shownContent = undefined;
    const { context, plan } = this;
    // The last node in the slot decides. If it isn't a template, the default template is used.
    const pageTemplate = slotNodes(context, plan.name(context, this.target)).at(-1);
    if (pageTemplate instanceof HTMLTemplateElement) {
      // The template belongs to the page, so it uses the context around the composite, not that of the composite's
      // view.
      const composite = context.__kx_composite;
      const outer = composite instanceof Element ? contextFor(composite) : undefined;
      if (composite instanceof Element && rendersItself(pageTemplate)) this.#render(composite, pageTemplate, data);
      else this.#show(pageTemplate, templateContext(outer ?? {}, pageTemplate, data));
    } else if (plan.fallback) {
      this.#show(plan.fallback, templateContext(context, plan.fallback, data, plan.alias));
    }
  }

  override dispose(): void {
    super.dispose();
    // Ends the content but leaves its nodes where they are, unlike `apply`, which has to make room
    // for new ones.
    this.#shownContent?.end();
  }

  #show(template: HTMLTemplateElement, context: BindingContext): void {
    const copy = this.plan.viewOf(template).copy();
    copy.bindInside(context, this.scope.host);
    this.#shownContent = copy;
    this.block.append(copy.content);
  }

  #render(composite: Element, template: HTMLTemplateElement, data: unknown): void {
    const engine = renderCallbackEngine.current;
    const content = document.createDocumentFragment();
    // The engine gets an object even for plain values: 5 becomes a Number object, null becomes an
    // empty object, and objects are passed on as they are.
    const nodes = engine?.execute(composite, template, Object(data)) ?? [];
    content.append(...nodes);
    const end = () => {
      for (const node of nodes) engine?.clean(node);
    };
    const remove = () => {
      // Moving the nodes back into the fragment takes them out of the page before they are
      // cleaned.
      content.append(...nodes);
      end();
    };
    this.#shownContent = { end, remove };
    this.block.append(content);
  }
}
