import { findOption, leavesOf, type OptionItem } from './optionItem.ts';

export interface NativeListOptions {
  readonly isMultiple: boolean;
  readonly choose: (items: readonly OptionItem[], event: Event) => void;
}

/** Lies over a field unseen, so that a press on it opens the list of the phone or the browser. */
export class NativeList {
  readonly element = document.createElement('select');
  #items: readonly OptionItem[] = [];

  constructor({ isMultiple, choose }: NativeListOptions) {
    const { element } = this;
    element.className = 'kx-select-select';
    element.multiple = isMultiple;
    element.addEventListener('change', (event) => {
      const chosen = Array.from(element.selectedOptions, ({ index }) => this.#items[index]);
      choose(
        chosen.filter((item) => item !== undefined),
        event,
      );
    });
  }

  show(items: readonly OptionItem[]): void {
    this.#items = [...leavesOf(items)];
    this.element.replaceChildren(...items.map(draw));
  }

  /** A value that no option has leaves the list without a choice, and stays. */
  select(chosen: readonly OptionItem[]): void {
    for (const [index, option] of [...this.element.options].entries()) {
      const item = this.#items[index];
      option.selected = item !== undefined && findOption(chosen, item.value) !== undefined;
    }
    if (chosen.length === 0 && this.#items[0]?.value !== null) this.element.selectedIndex = -1;
  }
}

function draw(item: OptionItem): HTMLElement {
  const { label, disabled = false, children } = item;
  if (!children) {
    const option = document.createElement('option');
    option.text = label;
    option.disabled = disabled;
    return option;
  }
  const group = document.createElement('optgroup');
  group.label = label;
  // The browser's groups have no others inside them.
  group.append(...Array.from(leavesOf(children), draw));
  return group;
}
