import { splitByMatch } from 'vdom-components/utils';
import { findRowAtTop, findRowsInWindow } from '../../collections/common/rowAtTop.ts';
import { ScrollerView } from '../../collections/common/scrollerView.ts';
import { trackRows } from '../../collections/common/scrollHold.ts';
import { rememberItems } from '../../kernel/dom/clickPressedItem.ts';
import { Replacement } from '../../kernel/dom/replacement.ts';
import { compareValues } from '../../kernel/equality.ts';
import { findOption, leavesOf, type OptionItem } from './optionItem.ts';

export interface ResultListOptions {
  readonly id: string;
  readonly isMultiple: boolean;
  readonly choose: (item: OptionItem, event: Event) => void;
  /** Called with the id of the option that Enter chooses. */
  readonly onCurrentChange: (id: string | null) => void;
}

export interface ResultContent {
  readonly items: readonly OptionItem[];
  /** Highlighted in each option. */
  readonly text: string;
  readonly isChosen: (item: OptionItem) => boolean;
}

interface Row {
  readonly item: OptionItem;
  readonly element: HTMLElement;
  readonly label: HTMLElement;
}

/** Number of rows to render at once. */
const blockSize = 50;
/** Distance from the end of the list at which more rows are rendered, in pixels. */
const growingDistance = 300;

/**
 * A list of options that users can move through and choose from. The rows of long lists are rendered as the user
 * scrolls.
 */
export class ResultList {
  readonly element = document.createElement('ul');
  /** Rendered options, not including groups. */
  #rows: Row[] = [];
  #items: readonly OptionItem[] = [];
  /** Renders the next option on each `next` call. */
  #remainingRows: Iterator<Row> | undefined;
  #current: Row | undefined;
  readonly #replacement = new Replacement();
  /** Text for which the options were found. Undefined while the list is empty. */
  #text: string | undefined;
  #isChosen: ResultContent['isChosen'] = () => false;

  constructor(private readonly options: ResultListOptions) {
    const { element } = this;
    element.id = options.id;
    element.className = 'kx-listbox-results';
    element.role = 'listbox';
    element.ariaMultiSelectable = options.isMultiple ? 'true' : null;
    element.addEventListener('scroll', () => this.#growIfNeeded());
    element.addEventListener('click', (event) => {
      const item = event.target instanceof Node ? this.findItem(event.target) : undefined;
      if (item && !item.disabled) options.choose(item, event);
    });
  }

  get items(): readonly OptionItem[] {
    return this.#items;
  }

  get hasCurrent(): boolean {
    return this.#current !== undefined;
  }

  get text(): string | undefined {
    return this.#text;
  }

  getDrawn(): readonly (readonly [OptionItem, Element])[] {
    return findRowsInWindow(this.#rows, ({ element }) => element).map(({ item, element }) => [item, element]);
  }

  findElement(value: unknown): HTMLElement | undefined {
    return this.#rows.find(({ item }) => compareValues(item.value, value))?.element;
  }

  /** Chooses the current option. Returns false if there is none. */
  chooseCurrent(event: Event): boolean {
    const current = this.#current;
    // The key may be meant for the removed option that the current one has replaced.
    if (current && !this.#replacement.isUnexpected) this.options.choose(current.item, event);
    return current !== undefined;
  }

  /**
   * Keeps the scroll position and the current option if the search text hasn't changed. If that option was removed, a
   * neighbor takes its place.
   */
  show(content: ResultContent): void {
    const isSameSearch = content.text === this.#text;
    const current = this.#current?.item;
    const neighbour = current && isSameSearch ? this.#findRemaining(current, content.items) : undefined;
    const restorePosition = this.#rememberPosition();
    const previousCount = this.#rows.length;
    rememberItems(this.element);
    this.clear();
    this.#text = content.items.length > 0 ? content.text : undefined;
    this.#isChosen = content.isChosen;
    this.#items = content.items;
    this.#remainingRows = this.#draw(content.items, this.element, content);
    while (this.#grow() && isSameSearch && this.#rows.length < previousCount);
    if (neighbour) this.moveTo((item) => item === neighbour);
    if (!isSameSearch) this.#replacement.forget();
    else if (neighbour && !compareValues(neighbour.value, current?.value)) this.#replacement.note();
    if (isSameSearch) restorePosition();
    else this.element.scrollTop = 0;
  }

  /** Returns the option if it's among the new ones, or else the nearest one that is. */
  #findRemaining(option: OptionItem, items: readonly OptionItem[]): OptionItem | undefined {
    const old = this.#rows.map(({ item }) => item);
    const index = old.indexOf(option);
    for (const { value } of [...old.slice(index), ...old.slice(0, index).toReversed()]) {
      const found = findOption(items, value);
      if (found && !found.disabled) return found;
    }
    return undefined;
  }

  /**
   * Returns a function that scrolls the visible options back to where they are now. A list at its top stays at its top.
   */
  #rememberPosition(): () => void {
    const { element } = this;
    const { scrollTop } = element;
    const view = new ScrollerView(element);
    const topOf = (row: Row | undefined) => row?.element.getBoundingClientRect().top ?? 0;
    const first = findRowAtTop(this.#rows.length, (index) => topOf(this.#rows[index]), view.top);
    const rows = scrollTop > 0 ? this.#rows.slice(first) : [];
    const findDistance = trackRows(view, rows, ({ item }) => this.findElement(item.value)?.getBoundingClientRect().top);
    return () => {
      element.scrollTop = scrollTop;
      view.scrollBy(findDistance() ?? 0);
    };
  }

  findItem(node: Node): OptionItem | undefined {
    return this.#rows.find(({ element }) => element.contains(node))?.item;
  }

  clearCurrent(): void {
    this.#setCurrent(undefined);
  }

  clear(): void {
    this.element.replaceChildren();
    this.#rows = [];
    this.#items = [];
    this.#text = undefined;
    this.#remainingRows = undefined;
    this.#setCurrent(undefined);
  }

  /** Updates which options are shown as chosen. */
  updateChosen(): void {
    for (const row of this.#rows) this.#showWhetherChosen(row);
  }

  /** Moves to the first option that meets the condition. */
  moveTo(matches: (item: OptionItem) => boolean): void {
    // Searching for a missing option would render the whole list.
    if (![...leavesOf(this.#items)].some(matches)) return;
    const find = () => this.#rows.find(({ item }) => matches(item));
    while (!find() && this.#grow());
    this.#setCurrent(find());
  }

  /**
   * Moves to the next or previous option. Without a current option, starts with the first one, or with the last one
   * when moving up. Returns false if there are no more options.
   */
  move(step: 1 | -1): boolean {
    this.#replacement.forget();
    if (step < 0 && !this.#current) while (this.#grow());
    let index = this.#current ? this.#rows.indexOf(this.#current) : step > 0 ? -1 : this.#rows.length;
    do {
      index += step;
      if (index === this.#rows.length) this.#grow();
    } while (this.#rows[index]?.item.disabled);
    this.#setCurrent(this.#rows[index]);
    return this.hasCurrent;
  }

  #setCurrent(row: Row | undefined): void {
    this.#current?.element.classList.remove('kx-hover');
    this.#current = row;
    row?.element.classList.add('kx-hover');
    row?.element.scrollIntoView({ block: 'nearest' });
    this.options.onCurrentChange(row?.label.id ?? null);
  }

  #showWhetherChosen({ item, element, label }: Row): void {
    const isChosen = this.#isChosen(item);
    element.classList.toggle('kx-selected', isChosen);
    label.ariaSelected = String(isChosen);
  }

  #growIfNeeded(): void {
    const { scrollHeight, scrollTop, clientHeight } = this.element;
    if (scrollHeight - scrollTop - clientHeight < growingDistance) this.#grow();
  }

  /** Renders more rows. Returns false if all have been rendered. */
  #grow(): boolean {
    const before = this.#rows.length;
    while (this.#remainingRows && this.#rows.length < before + blockSize) {
      const { value, done } = this.#remainingRows.next();
      if (done) this.#remainingRows = undefined;
      else this.#rows.push(value);
    }
    return this.#rows.length > before;
  }

  *#draw(items: readonly OptionItem[], list: HTMLElement, content: ResultContent): Generator<Row, undefined> {
    const { text } = content;
    for (const item of items) {
      const element = document.createElement('li');
      const label = document.createElement('div');
      element.className = 'kx-listbox-result';
      label.className = 'kx-listbox-result-label';
      element.append(label);
      list.append(element);
      if (item.children) {
        const { children } = item;
        const group = document.createElement('ul');
        element.classList.add('kx-listbox-result-with-children');
        element.role = 'group';
        element.ariaLabel = item.label;
        label.ariaHidden = 'true';
        label.textContent = item.label;
        group.className = 'kx-listbox-result-sub';
        group.role = 'presentation';
        element.append(group);
        yield* this.#draw(children, group, content);
      } else {
        const row = { item, element, label };
        element.role = 'presentation';
        element.classList.toggle('kx-listbox-result-selectable', !item.disabled);
        element.classList.toggle('kx-disabled', item.disabled === true);
        label.id = `${this.options.id}_${this.#rows.length}`;
        label.role = 'option';
        label.ariaDisabled = item.disabled ? 'true' : null;
        label.append(...splitByMatch(item.label, text).map((part, index) => (index % 2 === 1 ? mark(part) : part)));
        this.#showWhetherChosen(row);
        yield row;
      }
    }
    return undefined;
  }
}

function mark(text: string): HTMLElement {
  const element = document.createElement('mark');
  element.textContent = text;
  return element;
}
