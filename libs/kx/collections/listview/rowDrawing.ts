import { endBinding } from '../../elements/bindingProviderType.ts';
import { getElementState } from '../../elements/registry.ts';
import { Config } from '../../kernel/l10n/config.ts';
import { isPlainRecord } from '../../kernel/plainRecord.ts';
import type { BindingTemplateEngine } from '../../kernel/templateEngine.ts';
import type { ListHost } from './listHost.ts';
import type { ItemContext } from './listViewOptions.ts';

/** Draws the content of a row with the application's renderer or template, or as plain text. */
export class RowDrawing {
  #engine: BindingTemplateEngine | undefined;

  constructor(private readonly host: Pick<ListHost, 'root' | 'isCustomElement' | 'read'>) {}

  /** Loads the template engine if there is a template. No row can be drawn before that. */
  async prepare(): Promise<void> {
    if (this.#getTemplate()) this.#engine ??= await Config.__getTemplateEngine({ customElement: this.host.root });
  }

  /**
   * Draws into the context's `parentElement`. If the template contains a list item, returns it as the element of the
   * row, and moves its content into `parentElement`.
   */
  draw(context: ItemContext): HTMLElement | undefined {
    const { host } = this;
    const { parentElement: content } = context;
    const renderer = host.read('item')?.renderer;
    const template = this.#getTemplate();
    if (renderer) {
      const result = renderer(context);
      insert(content, host.isCustomElement ? isPlainRecord(result) && result.insert : result);
    } else if (template && this.#engine) {
      const nodes = this.#engine.execute(host.root, template, context, host.read('as'));
      const rowElement = nodes.find((node) => node instanceof HTMLLIElement);
      content.append(...(rowElement ? rowElement.childNodes : nodes));
      return rowElement;
    } else {
      content.append(textElement(context.data));
    }
    return undefined;
  }

  /** Removes the bindings inside an element, before it leaves the page. */
  clean(element: Element): void {
    this.#engine?.clean(element);
  }

  #getTemplate(): Element | undefined {
    const [template] = getElementState(this.host.root)?.getSlotMap()?.itemTemplate ?? [];
    return template instanceof Element ? template : undefined;
  }
}

function textElement(value: unknown): HTMLElement {
  const element = document.createElement('span');
  element.textContent = `${value ?? ''}`;
  return element;
}

/** Appends the result of a renderer. A node that the application has already inserted elsewhere stays there. */
function insert(content: HTMLElement, result: unknown): void {
  endBinding([...content.children, result]);
  if (result instanceof Node) {
    if (!result.parentNode || result.parentNode instanceof DocumentFragment) content.append(result);
  } else if (result !== undefined && result !== null && result !== false) {
    content.append(textElement(result));
  }
}
