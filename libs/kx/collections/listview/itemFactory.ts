/*
 * Builds the elements of list items, from data rows or from existing markup. Both ways make a
 * content element, describe the row in a context for the application's callbacks, and meet in one
 * assembly step. That step adds ids, roles and classes, and lets the presentation finish the item.
 * Leaves hold their content directly, while groups put it in a header that is followed by the list
 * of children.
 */
import { getUniqueId } from '../../elements/uniqueId.ts';
import type { Item } from '../../providers/contract.ts';
import type { ListHost } from './listHost.ts';
import { itemClass, type ListItem } from './listItems.ts';
import type { ItemContext } from './listViewOptions.ts';
import { RowDrawing } from './rowDrawing.ts';

export interface ItemPlace {
  readonly index: number;
  readonly parent?: ListItem | undefined;
  /** Undefined in flat lists. */
  readonly isGroup?: boolean | undefined;
}

/** Returns the depth of an item's children, or 0 for the top level. */
export const depthOf = (item: ListItem | undefined): number => (item ? depthOf(item.parent) + 1 : 0);

/**
 * What differs between the two kinds of items: a group is focused through its header and has a
 * child list, a leaf is focused itself and has none.
 */
type ItemParts = Pick<ListItem, 'focusElement' | 'children'>;

function make(tag: 'div' | 'span', className: string, role: string | null): HTMLElement {
  const element = document.createElement(tag);
  element.className = className;
  element.role = role;
  return element;
}

/** Creates the elements of rows, and lets the application draw their content. */
export interface RowFactory {
  create(row: Item, place: ItemPlace): ListItem;
  /** Creates an item from markup. `children` is the list of its child items. */
  adopt(element: HTMLElement, place: ItemPlace, children: HTMLElement | null): ListItem;
  /** Redraws a group without its children. */
  redrawGroup(item: ListItem, place: ItemPlace): void;
  /** Removes the bindings inside an element, before it leaves the page. */
  clean(element: Element): void;
  /** Returns the part that the application has drawn. Undefined if that's the whole content. */
  findText?(content: Element): Element | null;
}

/** Creates the rows of list views. */
export class ItemFactory implements RowFactory {
  readonly #drawing: RowDrawing;

  constructor(private readonly host: ListHost) {
    this.#drawing = new RowDrawing(host);
  }

  /** Custom elements are grids. Plain widgets are list boxes or trees. */
  get #isGrid(): boolean {
    return this.host.isCustomElement;
  }

  /** Loads the template engine if there is a template. No item can be created before that. */
  async prepare(): Promise<void> {
    await this.#drawing.prepare();
  }

  create(row: Item, place: ItemPlace): ListItem {
    // The content element has to exist before drawing, because the context carries it as
    // `parentElement`. If drawing returns no element for the row, a plain `li` takes its place.
    const context = this.#describe(row, place, this.#makeContent());
    const element = this.#drawing.draw(context) ?? document.createElement('li');
    return this.#assemble(row, place, element, context);
  }

  /**
   * The child list stays out of the content, so that a group can put it behind its header. An
   * element without an id gets a generated one, which also becomes the key of the item.
   */
  adopt(element: HTMLElement, place: ItemPlace, children: HTMLElement | null): ListItem {
    const content = this.#makeContent();
    const context = this.#describe({ data: element, metadata: { key: element.id || undefined } }, place, content);
    content.append(...[...element.childNodes].filter((node) => node !== children));
    element.id ||= getUniqueId();
    return this.#assemble({ data: element, metadata: { key: element.id } }, place, element, context, children);
  }

  redrawGroup(item: ListItem, place: ItemPlace): void {
    // Bindings are removed while the old nodes are still in place. The icon is carried over,
    // because only `#makeGroup` creates one.
    this.clean(item.content);
    const icon = item.content.querySelector(':scope > .kx-clickable-icon-nocontext');
    item.content.replaceChildren(...(icon ? [icon] : []));
    this.#drawing.draw(this.#describe(item, place, item.content));
    // Changes the existing object, so that references to it, such as `parent` in its children,
    // stay valid.
    Object.assign(item, this.host.getPresentation().finish(item));
  }

  clean(element: Element): void {
    this.#drawing.clean(element);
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
    // Without a callback, or if it returns null or undefined, an item can be focused, and the same
    // goes for selecting. Both callbacks run when the content is already inside the element.
    const isFocusable = focusable?.(context) ?? true;
    if (!isFocusable) element.classList.add('kx-skipfocus');
    // Levels start at 1: an item without a parent has depth 0 and level 1, a child of a top-level
    // group has depth 1 and level 2. Flat lists leave `isGroup` undefined and get no level.
    if (isGroup !== undefined) parts.focusElement.ariaLevel = String(depthOf(parent) + 1);
    const isSelectable = selectable?.(context) ?? true;
    const key = row.metadata.key;
    return this.host
      .getPresentation()
      .finish({ ...row, key, element, content, parent, isFocusable, isSelectable, ...parts });
  }

  /**
   * The context tells about leaf, depth and parent key only in trees. At the top level, the parent
   * key is null.
   */
  #describe({ data, metadata }: Item, { index, parent, isGroup }: ItemPlace, parentElement: HTMLElement): ItemContext {
    const place = { leaf: !isGroup, depth: depthOf(parent), parentKey: parent?.key ?? null };
    const componentElement = this.host.root;
    const { key } = metadata;
    return { key, data, metadata, index, parentElement, componentElement, ...(isGroup !== undefined && place) };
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

  /**
   * The header takes the row's role and the focus, so the outer element is only presentational. A
   * new group starts closed, with its children hidden.
   */
  #makeGroup(element: HTMLElement, content: HTMLElement, list?: HTMLElement | null): ItemParts {
    const header = make('div', 'kx-listview-group-item', this.#rowRole(true));
    const children = list ?? document.createElement('ul');
    children.classList.add('kx-listview-group');
    children.role = this.#isGrid ? 'presentation' : 'group';
    element.role = 'presentation';
    header.id = getUniqueId();
    header.ariaExpanded = 'false';
    children.hidden = true;
    // With `none`, the group gets neither the icon nor the class that `ListForm` looks for when it
    // decides whether items inside are shown.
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
