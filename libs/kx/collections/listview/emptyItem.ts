import { getElementState } from '../../elements/registry.ts';
import { Config } from '../../kernel/l10n/config.ts';
import type { BindingTemplateEngine } from '../../kernel/templateEngine.ts';
import type { ListHost } from './listHost.ts';

/** Role of the item that says that a list is empty, by the role of the list. */
const itemRoles: Readonly<Record<string, string>> = { tree: 'treeitem', tablist: 'tab', menu: 'menuitem' };

/** Shown in a list without rows: a text, or the content of the slot "noData". */
export class EmptyItem {
  #element: HTMLElement | undefined;
  #engine: BindingTemplateEngine | undefined;

  constructor(private readonly host: ListHost) {}

  show(isEmpty: boolean): void {
    this.host.list.classList.toggle('kx-listview-no-data-container', isEmpty);
    // When the rows are fetched again, this item is removed with them.
    if (this.#element?.parentNode !== this.host.list) this.#element = undefined;
    if (isEmpty === (this.#element !== undefined)) return;
    if (!isEmpty) {
      if (this.#element) this.#engine?.clean(this.#element);
      this.#element?.remove();
      this.#element = undefined;
      return;
    }
    const { list, root } = this.host;
    const [template] = getElementState(root)?.getSlotMap()?.noData ?? [];
    const text = template ? '' : this.host.translate('msgNoData');
    const element = document.createElement('li');
    const cell = document.createElement('div');
    element.id = `${list.id || root.id}_empty`;
    element.className = 'kx-listview-no-data-item';
    element.append(cell);
    this.#element = element;
    if (list.role?.endsWith('grid')) {
      element.role = 'row';
      cell.role = 'gridcell';
    } else if (!template && !text) {
      // Screen readers must not announce an item without text as a row.
      element.role = 'presentation';
    } else {
      element.role = itemRoles[list.role ?? ''] ?? 'option';
      element.ariaDisabled = 'true';
    }
    if (template instanceof Element) void this.#renderTemplate(cell, template);
    else cell.textContent = text;
    list.append(element);
  }

  async #renderTemplate(cell: HTMLElement, template: Element): Promise<void> {
    const { root, tasks } = this.host;
    const end = tasks.begin('run no data template');
    try {
      this.#engine ??= await Config.__getTemplateEngine({ customElement: root });
      cell.append(...this.#engine.execute(root, template, {}));
    } catch (reason) {
      throw new Error(`Error loading template engine: ${reason}`, { cause: reason });
    } finally {
      end();
    }
  }
}
