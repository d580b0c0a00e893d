import { clickPressedItem, rememberItems } from '../../kernel/dom/clickPressedItem.ts';
import { isRedirected } from '../../kernel/dom/redirectedPress.ts';
import { compareValues } from '../../kernel/equality.ts';
import type { OptionItem } from './optionItem.ts';

export interface ChosenEntriesOptions {
  /** Prefix for the class names of all parts, such as "kx-combobox" in "kx-combobox-selected-choice". */
  readonly styleClass: string;
  readonly getRemoveLabel: (label: string) => string;
  readonly remove: (item: OptionItem, event: Event) => void;
  readonly isRtl: () => boolean;
  /** Called for the entry that gets the focus, and for the entry that loses it. For the latter, `item` is undefined. */
  readonly onFocusChange: (item: OptionItem | undefined, element: HTMLElement) => void;
}

interface Entry {
  /** Replaced when the text of a value has been found. */
  item: OptionItem;
  readonly element: HTMLElement;
  readonly label: HTMLElement;
  readonly removeButton: HTMLElement | undefined;
}

/** The chosen values of a field, as a list of entries that the user can remove. */
export class ChosenEntries {
  readonly element = document.createElement('ul');
  #entries: readonly Entry[] = [];
  #isEditable = false;
  #focused: Entry | undefined;
  /** The entry in which the current press began, if any. Undefined without a press, as with assistive technology. */
  #press: { readonly entry: Entry | undefined } | undefined;
  /** The entry that the user has removed. It stays visible until the field has changed its value. */
  #removed: OptionItem | undefined;

  constructor(private readonly options: ChosenEntriesOptions) {
    this.element.className = `${options.styleClass}-choices`;
    // Keeps the focus in the field. Otherwise the field would commit its text.
    this.element.addEventListener('mousedown', (event) => {
      if (this.#findItemToRemove(event)) event.preventDefault();
    });
    this.element.addEventListener('click', (event) => {
      const item = this.#findItemToRemove(event);
      this.#press = undefined;
      if (!item) return;
      event.stopPropagation();
      this.#removed = item;
      options.remove(item, event);
    });
  }

  /** Sends presses to the entries that the user has seen. `container` is the element around them, which has a box. */
  followPresses(container: HTMLElement, signal: AbortSignal): void {
    const items = {
      findKey: (target: EventTarget | null) => this.#findByNode(target)?.item.value,
      findElement: (value: unknown) => this.#find(value)?.element,
      getDrawn: () => this.#entries.map(({ item, element }) => [item.value, element] as const),
    };
    clickPressedItem(container, items, signal);
  }

  get hasFocus(): boolean {
    return this.#focused !== undefined;
  }

  /**
   * Call this for each "pointerdown" in the field. Browsers move taps to the nearest button, so a tap on the field's
   * label could otherwise remove the entry below. Only the coordinates still tell where the user has tapped.
   */
  handlePress(event: PointerEvent): void {
    const { clientX, clientY, target } = event;
    const isPressed = (element: HTMLElement | undefined) => {
      const { left, right, top, bottom } = element?.getBoundingClientRect() ?? new DOMRect(-1, -1);
      return clientX >= left && clientX <= right && clientY >= top && clientY <= bottom;
    };
    const entry = isRedirected(event)
      ? this.#findByNode(target)
      : this.#entries.find(({ element, removeButton }) => isPressed(element) || isPressed(removeButton));
    this.#press = { entry };
  }

  #find(value: unknown): Entry | undefined {
    return this.#entries.find(({ item }) => compareValues(item.value, value));
  }

  #findByNode(node: EventTarget | null): Entry | undefined {
    return this.#entries.find(({ element }) => node instanceof Node && element.contains(node));
  }

  findRemoveButton(value: unknown): Element | null {
    return this.#find(value)?.removeButton ?? null;
  }

  findByRemoveButton(node: Node): OptionItem | undefined {
    return this.#entries.find(({ removeButton }) => removeButton?.contains(node))?.item;
  }

  show(items: readonly OptionItem[], isEditable: boolean): void {
    this.#focus(undefined);
    // Forms often set the same values again while they are being filled.
    const currentItems = this.#entries.map(({ item }) => item);
    if (isEditable === this.#isEditable && compareValues(items, currentItems)) return;
    const reusableEntries = isEditable === this.#isEditable ? this.#entries : [];
    this.#isEditable = isEditable;
    const removed = this.#removed;
    this.#removed = undefined;
    // Users who remove one entry after another expect the next one to take its place.
    const isExpected = removed && !items.some(({ value }) => compareValues(value, removed.value));
    if (this.element.parentElement && !isExpected) rememberItems(this.element.parentElement);
    this.#entries = items.map((item) => this.#reuse(reusableEntries, item) ?? this.#createEntry(item, isEditable));
    const isUnchanged =
      reusableEntries.length === items.length &&
      this.#entries.every((entry, index) => entry === reusableEntries[index]);
    if (!isUnchanged) this.element.replaceChildren(...this.#entries.map(({ element }) => element));
  }

  clearFocus(): void {
    this.#focus(undefined);
  }

  /**
   * Lets users move through the entries and remove them with the keyboard. From the start of the text, an arrow key or
   * Backspace moves to the last entry, but a held Backspace key doesn't. Returns whether the key was handled.
   */
  handleKey(event: KeyboardEvent, isAtStart: boolean): boolean {
    const { key } = event;
    const [backKey, forwardKey] = this.options.isRtl() ? ['ArrowRight', 'ArrowLeft'] : ['ArrowLeft', 'ArrowRight'];
    const focused = this.#focused;
    const removable = this.#entries.filter(({ item }) => !item.locked);
    if (!focused) {
      const last = removable.at(-1);
      if (!last || !isAtStart || !(key === backKey || (key === 'Backspace' && !event.repeat))) return false;
      this.#focus(last);
      return true;
    }
    const index = removable.indexOf(focused);
    const previous = removable[index - 1];
    const next = removable[index + 1];
    if (key === backKey) this.#focus(previous ?? focused);
    else if (key === forwardKey) this.#focus(next);
    else if (key === 'Backspace') this.#remove(focused, previous ?? next, event);
    else if (key === 'Delete') this.#remove(focused, next, event);
    else {
      this.#focus(undefined);
      return key === 'Enter';
    }
    return true;
  }

  #remove({ item }: Entry, nextFocused: Entry | undefined, event: Event): void {
    this.options.remove(item, event);
    this.#focus(nextFocused && this.#entries.find((entry) => entry.item.value === nextFocused.item.value));
  }

  #focus(entry: Entry | undefined): void {
    if (entry === this.#focused) return;
    const previous = this.#focused;
    this.#focused = entry;
    if (previous) {
      previous.element.classList.remove('kx-focus');
      this.options.onFocusChange(undefined, previous.element);
    }
    if (entry) {
      entry.element.classList.add('kx-focus');
      this.options.onFocusChange(entry.item, entry.element);
    }
  }

  #findItemToRemove({ target }: Event): OptionItem | undefined {
    const item = target instanceof Node ? this.findByRemoveButton(target) : undefined;
    return this.#press && this.#press.entry?.item !== item ? undefined : item;
  }

  /** Reuses the value's existing entry. Often only its text has changed, because texts can arrive after the values. */
  #reuse(oldEntries: readonly Entry[], item: OptionItem): Entry | undefined {
    const isSame = ({ value, locked }: OptionItem) =>
      compareValues(value, item.value) && (locked === true) === (item.locked === true);
    const entry = oldEntries.find((each) => isSame(each.item));
    if (entry) this.#setLabel(entry, item);
    return entry;
  }

  #setLabel(entry: Entry, item: OptionItem): void {
    entry.item = item;
    // Lets a line end before the "@" of an email address, and after its dots.
    const [start = '', ...parts] = item.label.split(/(?=@)|(?<=\.)(?=\w)/);
    entry.label.replaceChildren(start, ...parts.flatMap((part) => [document.createElement('wbr'), part]));
    if (entry.removeButton) entry.removeButton.ariaLabel = this.options.getRemoveLabel(item.label);
  }

  #createEntry(item: OptionItem, isEditable: boolean): Entry {
    const { styleClass } = this.options;
    const element = document.createElement('li');
    const label = document.createElement('bdi');
    element.className = `${styleClass}-selected-choice`;
    element.classList.toggle(`${styleClass}-locked`, item.locked === true);
    label.className = `${styleClass}-selected-choice-label`;
    element.append(label);
    const removeButton = item.locked || !isEditable ? undefined : makeRemoveButton(styleClass);
    if (removeButton) element.append(removeButton);
    const entry = { item, element, label, removeButton };
    this.#setLabel(entry, item);
    return entry;
  }
}

function makeRemoveButton(styleClass: string): HTMLElement {
  const button = document.createElement('span');
  button.className = `${styleClass}-clear-entry vkm-icon`;
  button.role = 'button';
  button.tabIndex = -1;
  button.textContent = 'close';
  return button;
}
