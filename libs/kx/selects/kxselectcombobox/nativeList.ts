import { findOption, leavesOf, type OptionItem } from './optionItem.ts';

export interface NativeListOptions {
  readonly isMultiple: boolean;
  readonly choose: (items: readonly OptionItem[], event: Event) => void;
}

/** An invisible list over a field. Pressing it opens the list of the phone or browser. */
export class NativeList {
  readonly element = document.createElement('select');
  #items: readonly OptionItem[] = [];
  #chosen: readonly OptionItem[] = [];

  constructor({ isMultiple, choose }: NativeListOptions) {
    const { element } = this;
    element.className = 'kx-select-select';
    element.multiple = isMultiple;
    element.addEventListener('change', (event) => {
      const selected = Array.from(element.selectedOptions, ({ index }) => this.#items[index]);
      const items = selected.filter((item) => item !== undefined).filter(({ value }) => value !== null);
      choose(isMultiple ? [...this.#findOthers(items), ...items] : items, event);
    });
  }

  show(items: readonly OptionItem[]): void {
    this.#items = [...leavesOf(items)];
    this.element.replaceChildren(...items.map(createElement));
  }

  /** If the chosen value isn't in the list, the list selects nothing, and the field keeps its value. */
  select(chosen: readonly OptionItem[]): void {
    this.#chosen = chosen;
    const isChosen = (item: OptionItem) => findOption(chosen, item.value) !== undefined;
    const isEmptyOption = (item: OptionItem) => chosen.length === 0 && item.value === null;
    // Must be set even if it's -1, because browsers select the first option by default.
    this.element.selectedIndex = this.#items.findIndex((item) => isChosen(item) || isEmptyOption(item));
    for (const [index, item] of this.#items.entries()) {
      const option = this.element.options[index];
      if (option && isChosen(item)) option.selected = true;
    }
  }

  /** Returns chosen options that can't be removed here, because they are locked or not in the list. */
  #findOthers(selected: readonly OptionItem[]): readonly OptionItem[] {
    return this.#chosen.filter(
      ({ value, locked }) => !findOption(selected, value) && (locked || !findOption(this.#items, value)),
    );
  }
}

function createElement(item: OptionItem): HTMLElement {
  const { label, disabled = false, children } = item;
  if (!children) {
    const option = document.createElement('option');
    option.text = label;
    option.disabled = disabled;
    return option;
  }
  const group = document.createElement('optgroup');
  group.label = label;
  // Native groups can't contain other groups.
  group.append(...Array.from(leavesOf(children), createElement));
  return group;
}
