import { getElementState } from '../../elements/registry.ts';
import { getUniqueId } from '../../elements/uniqueId.ts';
import { Config } from '../../kernel/l10n/config.ts';
import { isPlainRecord } from '../../kernel/plainRecord.ts';
import type { BindingTemplateEngine } from '../../kernel/templateEngine.ts';
import type { Item } from '../../providers/contract.ts';
import type { ListHost } from './listHost.ts';
import { itemClass, type ListItem } from './listItems.ts';
import type { ItemContext } from './options.ts';

export interface ItemPlace {
  readonly index: number;
  readonly parent?: ListItem | undefined;
  /** Undefined in flat lists. */
  readonly isGroup?: boolean | undefined;
}

const depthOf = (item: ListItem | undefined): number => (item ? depthOf(item.parent) + 1 : 0);

type ItemParts = Pick<ListItem, 'focusElement' | 'children'>;

function make(tag: 'div' | 'span', className: string, role: string | null): HTMLElement {
  const element = document.createElement(tag);
  element.className = className;
  element.role = role;
  return element;
}

/** Makes the elements of rows, and has the page draw what is in them. */
export class ItemFactory {
  #engine: BindingTemplateEngine | undefined;

  constructor(private readonly host: ListHost) {}

  /** Custom elements are grids; plain lists are list boxes or trees. */
  get #isGrid(): boolean {
    return this.host.isCustomElement;
  }

  /** Loads what templates need. Until then, no item can be made. */
  async prepare(): Promise<void> {
    if (this.#getTemplate()) this.#engine ??= await Config.__getTemplateEngine({ customElement: this.host.root });
  }

  create(row: Item, place: ItemPlace): ListItem {
    const context = this.#describe(row, place, this.#makeContent());
    const element = this.#draw(context) ?? document.createElement('li');
    return this.#assemble(row, place, element, context);
  }

  /** Makes an item of markup. `children` is the list of the items below. */
  adopt(element: HTMLElement, place: ItemPlace, children: HTMLElement | null): ListItem {
    const content = this.#makeContent();
    const context = this.#describe({ data: element, metadata: { key: element.id || undefined } }, place, content);
    content.append(...[...element.childNodes].filter((node) => node !== children));
    element.id ||= getUniqueId();
    return this.#assemble({ data: element, metadata: { key: element.id } }, place, element, context, children);
  }

  /** Draws a group anew, and leaves the rows below as they are. */
  redrawGroup(item: ListItem, place: ItemPlace): void {
    this.#engine?.clean(item.content);
    const icon = item.content.querySelector(':scope > .kx-clickable-icon-nocontext');
    item.content.replaceChildren(...(icon ? [icon] : []));
    this.#draw(this.#describe(item, place, item.content));
    Object.assign(item, this.host.getForm().finish(item));
  }

  /** Ends the bindings of what is inside, before it leaves the page. */
  clean(element: Element): void {
    this.#engine?.clean(element);
  }

  #makeContent(): HTMLElement {
    return make('div', 'kx-listview-cell-element', this.#isGrid ? 'gridcell' : null);
  }

  #assemble(
    row: Item,
    { isGroup, parent }: ItemPlace,
    element: HTMLElement,
    context: ItemContext,
    children?: HTMLElement | null,
  ): ListItem {
    const { parentElement: content } = context;
    const { focusable, selectable } = this.host.read('item') ?? {};
    element.id ||= getUniqueId();
    element.classList.add(itemClass);
    if (row.metadata.suggestion) element.dataset.kxSuggestion = 'true';
    const parts = isGroup ? this.#makeGroup(element, content, children) : this.#makeLeaf(element, content, isGroup);
    const isFocusable = focusable?.(context) ?? true;
    if (!isFocusable) element.classList.add('kx-skipfocus');
    if (isGroup !== undefined) parts.focusElement.ariaLevel = String(depthOf(parent) + 1);
    const isSelectable = selectable?.(context) ?? true;
    const key = row.metadata.key;
    return this.host.getForm().finish({ ...row, key, element, content, parent, isFocusable, isSelectable, ...parts });
  }

  #getTemplate(): Element | undefined {
    const [template] = getElementState(this.host.root)?.getSlotMap()?.itemTemplate ?? [];
    return template instanceof Element ? template : undefined;
  }

  #describe({ data, metadata }: Item, { index, parent, isGroup }: ItemPlace, parentElement: HTMLElement): ItemContext {
    const place = { leaf: !isGroup, depth: depthOf(parent), parentKey: parent?.key ?? null };
    const componentElement = this.host.root;
    const { key } = metadata;
    return { key, data, metadata, index, parentElement, componentElement, ...(isGroup !== undefined && place) };
  }

  /** Returns the item's element where the page's template has one, already with the content in place. */
  #draw(context: ItemContext): HTMLElement | undefined {
    const { parentElement: content } = context;
    const renderer = this.host.read('item')?.renderer;
    const template = this.#getTemplate();
    if (renderer) {
      const drawn = renderer(context);
      insert(content, this.#isGrid ? isPlainRecord(drawn) && drawn.insert : drawn);
    } else if (template && this.#engine) {
      const nodes = this.#engine.execute(this.host.root, template, context, this.host.read('as'));
      const own = nodes.find((node) => node instanceof HTMLLIElement);
      content.append(...(own ? own.childNodes : nodes));
      return own;
    } else {
      content.append(textElement(context.data));
    }
    return undefined;
  }

  #rowRole(isInTree: boolean): string {
    if (this.#isGrid) return 'row';
    return isInTree ? 'treeitem' : 'option';
  }

  #makeLeaf(element: HTMLElement, content: HTMLElement, isGroup: false | undefined): ItemParts {
    element.classList.add('kx-listview-item');
    element.role = this.#rowRole(isGroup !== undefined);
    element.append(content);
    return { focusElement: element, children: undefined };
  }

  #makeGroup(element: HTMLElement, content: HTMLElement, list?: HTMLElement | null): ItemParts {
    const header = make('div', 'kx-listview-group-item', this.#rowRole(true));
    const children = list ?? document.createElement('ul');
    children.classList.add('kx-listview-group');
    children.role = this.#isGrid ? 'presentation' : 'group';
    element.role = 'presentation';
    header.id = getUniqueId();
    header.ariaExpanded = 'false';
    children.hidden = true;
    if (this.host.read('drillMode') !== 'none') {
      const icon = make('span', 'kx-component-icon kx-clickable-icon-nocontext vkm-icon', null);
      icon.ariaHidden = 'true';
      icon.textContent = 'chevron_right';
      content.prepend(icon);
      element.classList.add('kx-collapsed');
    }
    header.append(content);
    element.append(header, children);
    return { focusElement: header, children };
  }
}

function textElement(value: unknown): HTMLElement {
  const element = document.createElement('span');
  element.textContent = `${value ?? ''}`;
  return element;
}

/** A node that the page has put somewhere already stays there. */
function insert(content: HTMLElement, drawn: unknown): void {
  if (drawn instanceof Node) {
    if (!drawn.parentNode || drawn.parentNode instanceof DocumentFragment) content.append(drawn);
  } else if (drawn !== undefined && drawn !== null && drawn !== false) {
    content.append(textElement(drawn));
  }
}
