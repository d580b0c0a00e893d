import { getElementState } from '../elements/registry.ts';
import { Config } from '../kernel/l10n/config.ts';
import type { BindingTemplateEngine } from '../kernel/templateEngine.ts';

/** Templates and other content that the application has put into the table. */
export class TableSlots {
  #engine: BindingTemplateEngine | undefined;

  constructor(
    private readonly root: HTMLElement,
    private readonly getAlias: () => string | null | undefined,
  ) {}

  /** Loads the template engine if there are templates. They can't be rendered before that. */
  async prepare(): Promise<void> {
    const hasTemplates = Object.values(this.#slots).some((nodes) =>
      nodes.some((node) => node instanceof HTMLTemplateElement),
    );
    if (hasTemplates) this.#engine ??= await Config.__getTemplateEngine({ customElement: this.root });
  }

  /** Returns the template in the first of these slots that has one. */
  find(...names: readonly (string | null | undefined)[]): Element | undefined {
    for (const name of names) {
      const template = this.get(name).find((node) => node instanceof HTMLTemplateElement);
      if (template) return template;
    }
    return undefined;
  }

  /** Returns the elements in a slot. */
  get(name: string | null | undefined): readonly Element[] {
    return (name ? (this.#slots[name] ?? []) : []).filter((node): node is Element => node instanceof Element);
  }

  /** Renders a template, and returns its nodes for the caller to insert. */
  draw(template: Element, context: object, parent?: Node): readonly Node[] {
    return this.#engine?.execute(this.root, template, context, this.getAlias(), parent) ?? [];
  }

  /** Ends the bindings inside a node. Call this before removing the node. */
  clean(node: Node): void {
    this.#engine?.clean(node);
  }

  get #slots(): Readonly<Record<string, readonly Node[]>> {
    return getElementState(this.root)?.getSlotMap() ?? {};
  }
}
