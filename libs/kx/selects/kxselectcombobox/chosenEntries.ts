import { compareValues } from '../../kernel/equality.ts';
import type { OptionItem } from './optionItem.ts';

export interface ChosenEntriesOptions {
  /** Begins the classes of all parts, as "kx-combobox" does "kx-combobox-selected-choice". */
  readonly styleClass: string;
  readonly nameRemoval: (label: string) => string;
  readonly remove: (item: OptionItem, event: Event) => void;
  readonly isRtl: () => boolean;
  /** Hears of the entry on which the keys act, and without an item of one on which they no longer do. */
  readonly followFocus: (item: OptionItem | undefined, element: HTMLElement) => void;
}

interface Entry {
  readonly item: OptionItem;
  readonly element: HTMLElement;
}

/** What was chosen in a field for several values: an entry for each, which the user can take away again. */
export class ChosenEntries {
  readonly element = document.createElement('ul');
  #entries: readonly Entry[] = [];
  #isEditable = false;
  #focused: Entry | undefined;

  constructor(private readonly options: ChosenEntriesOptions) {
    this.element.className = `${options.styleClass}-choices`;
  }

  get hasFocus(): boolean {
    return this.#focused !== undefined;
  }

  findRemoval(value: unknown): Element | null {
    const entry = this.#entries.find(({ item }) => compareValues(item.value, value));
    return entry?.element.querySelector('[role=button]') ?? null;
  }

  findByRemoval(node: Node): OptionItem | undefined {
    const entry = this.#entries.find(({ element }) => element.querySelector('[role=button]')?.contains(node));
    return entry?.item;
  }

  show(items: readonly OptionItem[], isEditable: boolean): void {
    this.#focus(undefined);
    // A form asks for the same again while it fills.
    const shown = this.#entries.map(({ item }) => item);
    if (isEditable === this.#isEditable && compareValues(items, shown)) return;
    this.#isEditable = isEditable;
    this.#entries = items.map((item) => ({ item, element: this.#draw(item, isEditable) }));
    this.element.replaceChildren(...this.#entries.map(({ element }) => element));
  }

  leave(): void {
    this.#focus(undefined);
  }

  /**
   * Lets the keys go through the entries and remove them. They come here from the start of the text beside the entries;
   * a held key that has just removed the text does not go on with them. Returns whether the key was for an entry.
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

  #draw(item: OptionItem, isEditable: boolean): HTMLElement {
    const { styleClass, nameRemoval, remove } = this.options;
    const entry = document.createElement('li');
    const label = document.createElement('bdi');
    entry.className = `${styleClass}-selected-choice`;
    label.className = `${styleClass}-selected-choice-label`;
    label.textContent = item.label;
    entry.append(label);
    entry.classList.toggle(`${styleClass}-locked`, item.locked === true);
    if (item.locked || !isEditable) return entry;
    const button = document.createElement('span');
    button.className = `${styleClass}-clear-entry vkm-icon`;
    button.role = 'button';
    button.tabIndex = -1;
    button.ariaLabel = nameRemoval(item.label);
    button.textContent = 'close';
    // The field would lose the focus, and count as left.
    button.addEventListener('mousedown', (event) => event.preventDefault());
    button.addEventListener('click', (event) => {
      event.stopPropagation();
      remove(item, event);
    });
    entry.append(button);
    return entry;
  }
}
