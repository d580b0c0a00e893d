import { compareValues } from '../../kernel/equality.ts';
import type { OptionItem } from './optionItem.ts';

export interface ChosenEntriesOptions {
  /** Prefix for the class names of all parts, such as "kx-combobox" in "kx-combobox-selected-choice". */
  readonly styleClass: string;
  readonly nameRemoval: (label: string) => string;
  readonly remove: (item: OptionItem, event: Event) => void;
  readonly isRtl: () => boolean;
  /** Called with the entry that keys act on. `item` is undefined when an entry is no longer the focused one. */
  readonly followFocus: (item: OptionItem | undefined, element: HTMLElement) => void;
}

interface Entry {
  /** Replaced when the text of a value has been found. */
  item: OptionItem;
  readonly element: HTMLElement;
  readonly label: HTMLElement;
  readonly removal: HTMLElement | undefined;
}

/** The chosen values of a field, as a list of entries that the user can remove. */
export class ChosenEntries {
  readonly element = document.createElement('ul');
  #entries: readonly Entry[] = [];
  #isEditable = false;
  #focused: Entry | undefined;

  constructor(private readonly options: ChosenEntriesOptions) {
    this.element.className = `${options.styleClass}-choices`;
    // Keeps the focus in the field. Otherwise the field would commit its text.
    this.element.addEventListener('mousedown', (event) => {
      if (this.#findRemoved(event)) event.preventDefault();
    });
    this.element.addEventListener('click', (event) => {
      const item = this.#findRemoved(event);
      if (!item) return;
      event.stopPropagation();
      options.remove(item, event);
    });
  }

  get hasFocus(): boolean {
    return this.#focused !== undefined;
  }

  findRemoval(value: unknown): Element | null {
    return this.#entries.find(({ item }) => compareValues(item.value, value))?.removal ?? null;
  }

  findByRemoval(node: Node): OptionItem | undefined {
    return this.#entries.find(({ removal }) => removal?.contains(node))?.item;
  }

  show(items: readonly OptionItem[], isEditable: boolean): void {
    this.#focus(undefined);
    // Forms often set the same values again while they are being filled.
    const shown = this.#entries.map(({ item }) => item);
    if (isEditable === this.#isEditable && compareValues(items, shown)) return;
    const former = isEditable === this.#isEditable ? this.#entries : [];
    this.#isEditable = isEditable;
    this.#entries = items.map((item) => this.#reuse(former, item) ?? this.#draw(item, isEditable));
    const isSameRow = former.length === items.length && this.#entries.every((entry, index) => entry === former[index]);
    if (!isSameRow) this.element.replaceChildren(...this.#entries.map(({ element }) => element));
  }

  clearFocus(): void {
    this.#focus(undefined);
  }

  /**
   * Lets users move through the entries and remove them with the keyboard, starting from the beginning of the text
   * beside them. If a held Backspace key has just deleted the text, it doesn't continue with the entries. Returns
   * whether the key was handled.
   */
  handleKey(event: KeyboardEvent, isAtStart: boolean): boolean {
    const { key } = event;
    const [back, on] = this.options.isRtl() ? ['ArrowRight', 'ArrowLeft'] : ['ArrowLeft', 'ArrowRight'];
    const focused = this.#focused;
    const free = this.#entries.filter(({ item }) => !item.locked);
    if (!focused) {
      const last = free.at(-1);
      if (!last || !isAtStart || !(key === back || (key === 'Backspace' && !event.repeat))) return false;
      this.#focus(last);
      return true;
    }
    const index = free.indexOf(focused);
    const previous = free[index - 1];
    const next = free[index + 1];
    if (key === back) this.#focus(previous ?? focused);
    else if (key === on) this.#focus(next);
    else if (key === 'Backspace') this.#remove(focused, previous ?? next, event);
    else if (key === 'Delete') this.#remove(focused, next, event);
    else {
      this.#focus(undefined);
      return key === 'Enter';
    }
    return true;
  }

  #remove({ item }: Entry, heir: Entry | undefined, event: Event): void {
    this.options.remove(item, event);
    this.#focus(heir && this.#entries.find((entry) => entry.item.value === heir.item.value));
  }

  #focus(entry: Entry | undefined): void {
    if (entry === this.#focused) return;
    const former = this.#focused;
    this.#focused = entry;
    if (former) {
      former.element.classList.remove('kx-focus');
      this.options.followFocus(undefined, former.element);
    }
    if (entry) {
      entry.element.classList.add('kx-focus');
      this.options.followFocus(entry.item, entry.element);
    }
  }

  #findRemoved({ target }: Event): OptionItem | undefined {
    return target instanceof Node ? this.findByRemoval(target) : undefined;
  }

  /** Reuses the entry of a value, because values often arrive before their texts. */
  #reuse(former: readonly Entry[], item: OptionItem): Entry | undefined {
    const isSame = ({ value, locked }: OptionItem) =>
      compareValues(value, item.value) && (locked === true) === (item.locked === true);
    const entry = former.find((each) => isSame(each.item));
    if (entry) this.#name(entry, item);
    return entry;
  }

  #name(entry: Entry, item: OptionItem): void {
    entry.item = item;
    entry.label.textContent = item.label;
    if (entry.removal) entry.removal.ariaLabel = this.options.nameRemoval(item.label);
  }

  #draw(item: OptionItem, isEditable: boolean): Entry {
    const { styleClass } = this.options;
    const element = document.createElement('li');
    const label = document.createElement('bdi');
    element.className = `${styleClass}-selected-choice`;
    element.classList.toggle(`${styleClass}-locked`, item.locked === true);
    label.className = `${styleClass}-selected-choice-label`;
    element.append(label);
    const removal = item.locked || !isEditable ? undefined : makeRemoval(styleClass);
    if (removal) element.append(removal);
    const entry = { item, element, label, removal };
    this.#name(entry, item);
    return entry;
  }
}

function makeRemoval(styleClass: string): HTMLElement {
  const removal = document.createElement('span');
  removal.className = `${styleClass}-clear-entry vkm-icon`;
  removal.role = 'button';
  removal.tabIndex = -1;
  removal.textContent = 'close';
  return removal;
}
