/*
 * Builds the elements of tree rows and the list items that describe them. Rows come either from
 * data, drawn by `RowDrawing`, or from elements that are already in the page, and both ways end in
 * the same assembly step. The text element is created first because it serves as the parent
 * element in the context that templates and callbacks receive. Selection flows out through the
 * checkbox's event to the owner and comes back through `updateCheckbox`.
 */
import { getUniqueId } from '../../elements/uniqueId.ts';
import type { Item } from '../../providers/contract.ts';
import { KeySetImpl } from '../../providers/keys/keySet.ts';
import { depthOf, type ItemPlace, type RowFactory } from '../listview/itemFactory.ts';
import type { ListHost } from '../listview/listHost.ts';
import type { ListItem } from '../listview/listItems.ts';
import { RowDrawing } from '../listview/rowDrawing.ts';
import type { TreeItemContext } from './treeViewOptions.ts';

export const itemClass = 'kx-treeview-item';
const textClass = 'kx-treeview-item-text';
const boxClass = 'kx-treeview-selector';

interface TreeOwner {
  /** Returns the tree's `data` property. */
  getData(): unknown;
  /** Whether rows have checkboxes for selecting them. */
  hasCheckboxes(): boolean;
  handleCheckbox(key: unknown, event: Event): void;
}

function make<Tag extends 'div' | 'ins' | 'span'>(tag: Tag, className: string): HTMLElementTagNameMap[Tag] {
  const element = document.createElement(tag);
  element.className = className;
  return element;
}

/** Returns the icon that expands and collapses a group. */
export const findDisclosureIcon = ({ content }: Pick<ListItem, 'content'>): HTMLElement | null =>
  content.querySelector(':scope > .kx-treeview-disclosure-icon');

/**
 * Creates the rows of trees. Each consists of a line with an icon, a checkbox and the application's content, and of a
 * list with its children.
 */
export class TreeItemFactory implements RowFactory {
  readonly #drawing: RowDrawing;

  constructor(
    private readonly host: ListHost,
    private readonly owner: TreeOwner,
  ) {
    this.#drawing = new RowDrawing(host);
  }

  async prepare(): Promise<void> {
    await this.#drawing.prepare();
  }

  create(row: Item, place: ItemPlace): ListItem {
    // The context carries the empty text element, so drawing has to happen before `#assemble`
    // reads the text for labels. If drawing returns no element of its own, a plain list item is
    // used.
    const context = this.#describe(row, place, make('div', textClass));
    const element = this.#drawing.draw(context) ?? document.createElement('li');
    return this.#assemble(row, place, element, context);
  }

  adopt(element: HTMLElement, place: ItemPlace, children: HTMLElement | null): ListItem {
    // The id doubles as the row's key, so it must exist before the metadata is built.
    element.id ||= getUniqueId();
    const row = { data: element, metadata: { key: element.id } };
    const text = make('div', textClass);
    // Appending moves the nodes out of the element. The nested list stays behind, as it becomes
    // the list of children rather than part of the text.
    text.append(...[...element.childNodes].filter((node) => node !== children));
    return this.#assemble(row, place, element, this.#describe(row, place, text), children);
  }

  /**
   * Replaces only what is inside the text element, so the icon, the checkbox and the child rows
   * keep their state. The old content is cleaned before it is removed, and icons in the new
   * content need their classes again.
   */
  redrawGroup(item: ListItem, place: ItemPlace): void {
    const text = this.findText(item.content);
    if (!text) return;
    this.clean(text);
    text.replaceChildren();
    this.#drawing.draw(this.#describe(item, place, text));
    markIcons(text);
  }

  clean(element: Element): void {
    this.#drawing.clean(element);
  }

  /** The parts before the text depend on the selection mode. */
  findText(content: Element): HTMLElement | null {
    return content.querySelector<HTMLElement>(`:scope > .${textClass}`);
  }

  /** Describes a row to the application. */
  describe(item: ListItem): TreeItemContext {
    const { parent, content, children } = item;
    // Looked up on each call, since an item doesn't store its index.
    const index = this.host.items.siblingsOf(item).indexOf(item);
    // Here the parent element is the row's whole content, whereas drawing passes the text element.
    return this.#describe(item, { parent, index, isGroup: children !== undefined }, content);
  }

  #describe(
    { data, metadata }: Item,
    { index, parent, isGroup }: ItemPlace,
    parentElement: HTMLElement,
  ): TreeItemContext {
    const state = { leaf: !isGroup, depth: depthOf(parent) + 1 };
    // Later entries win, so `leaf`, `depth`, `data` and `index` replace entries of the same name
    // in the provider's metadata. Rows at the top level get null as their `parentKey`.
    return {
      ...metadata,
      ...state,
      data,
      metadata: { ...metadata, ...state },
      index,
      parentKey: parent?.key ?? null,
      parentElement,
      componentElement: this.host.root,
      datasource: this.owner.getData(),
    };
  }

  #assemble(
    row: Item,
    { parent, isGroup }: ItemPlace,
    element: HTMLElement,
    context: TreeItemContext,
    list?: HTMLElement | null,
  ): ListItem {
    const { parentElement: text } = context;
    const { focusable, selectable } = this.host.read('item') ?? {};
    const isFocusable = focusable?.(context) ?? true;
    // A row that can't be focused can't be selected either, and `selectable` isn't even called for
    // it. Without callbacks, both are true.
    const isSelectable = isFocusable && (selectable?.(context) ?? true);
    const content = make('div', 'kx-treeview-item-content');
    const icon = make('ins', 'kx-treeview-icon kx-component-icon');
    const { key } = row.metadata;
    icon.ariaHidden = 'true';
    text.id = getUniqueId();
    markIcons(text);
    content.append(make('span', 'kx-treeview-spacer'), icon);
    // Rows that can't be selected get no checkbox, which `updateCheckbox` allows for.
    if (isSelectable && this.owner.hasCheckboxes()) content.append(this.#createCheckbox(key, text.textContent.trim()));
    content.append(text);

    // Keeps an id that the element already has, such as the one that `adopt` uses as the key.
    element.id ||= getUniqueId();
    element.classList.add(itemClass);
    element.role = 'treeitem';
    // Names the row by its text alone. Otherwise, the name could include the text of all the rows
    // nested in it.
    element.setAttribute('aria-labelledby', text.id);
    element.append(content);
    let children: HTMLElement | undefined;
    if (isGroup) {
      // An adopted group reuses its own list, along with the child elements in it.
      children = list ?? document.createElement('ul');
      children.classList.add('kx-treeview-list');
      children.role = 'group';
      // Groups start out collapsed. The hidden list, the `kx-collapsed` class and `ariaExpanded`
      // express the same state and have to change together.
      children.hidden = true;
      icon.classList.add('kx-treeview-disclosure-icon', 'vkm-icon');
      icon.textContent = 'chevron_right';
      element.classList.add('kx-collapsed');
      element.ariaExpanded = 'false';
      element.append(children);
    } else {
      element.classList.add('kx-treeview-leaf');
    }
    return { ...row, key, element, content, parent, children, isFocusable, isSelectable, focusElement: element };
  }

  /** Labels the checkbox with the row's text, which helps screen reader users more than a key such as a long number. */
  #createCheckbox(rowKey: unknown, name: string): HTMLElement {
    const holder = make('span', boxClass);
    const box = document.createElement('kx-selector');
    box.dataset.kxBindingProvider = 'none';
    // Falls back to the key if the row has no text, for instance when it shows only an image.
    box.ariaLabel = this.host.translate('treeViewSelectorAria', { rowKey: name || rowKey });
    // Set as properties rather than attributes, so a key that isn't a string keeps its type.
    Object.assign(box, { rowKey, selectionMode: 'multiple' });
    // Passes on only changes marked as internal, so other updates of the selected keys don't reach
    // the owner as a user's choice.
    box.addEventListener('selectedKeysChanged', (event) => {
      if (event instanceof CustomEvent && event.detail.updatedFrom === 'internal')
        this.owner.handleCheckbox(rowKey, event);
    });
    holder.append(box);
    return holder;
  }
}

/** Shows in the checkbox of a row whether the row itself or some of its descendants are selected. */
export function updateCheckbox({ key, content }: ListItem, isSelected: boolean, isPartial: boolean): void {
  const box = content.querySelector<HTMLElementTagNameMap['kx-selector']>(`:scope > .${boxClass} > kx-selector`);
  if (!box) return;
  // Writes only on a difference, which avoids needless updates. If `selectedKeys` isn't set yet,
  // undefined differs from false, so an unselected row gets an empty set.
  if (box.selectedKeys?.has(key) !== isSelected) box.selectedKeys = new KeySetImpl(isSelected ? [key] : []);
  if (box.indeterminate !== isPartial) box.indeterminate = isPartial;
}

/** Applications use this class for their own icons that should look like those of the tree. */
function markIcons(text: HTMLElement): void {
  for (const icon of text.querySelectorAll('.kx-treeview-item-icon')) {
    icon.classList.add('kx-treeview-icon', 'kx-component-icon');
  }
}
