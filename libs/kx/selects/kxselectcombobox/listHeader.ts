import { getUniqueId } from '../../elements/uniqueId.ts';

const actionSelector = 'a, input, select, textarea, button, object';

/** Actions of the application above the options of a list. Users reach them with the arrow keys, like options. */
export class ListHeader {
  readonly element = document.createElement('ul');
  readonly #items: readonly HTMLElement[];
  #current: HTMLElement | undefined;

  constructor(
    source: Element,
    /** Called with the id of the action that Enter presses. */
    private readonly onCurrentChange: (id: string | null) => void,
  ) {
    const { element } = this;
    element.className = 'kx-listbox-results-with-header';
    element.role = 'listbox';
    element.append(...source.children);
    this.#items = Array.from(element.querySelectorAll('li'), (item) => {
      const action = item.querySelector<HTMLElement>(actionSelector) ?? item;
      item.role = 'presentation';
      item.classList.add('kx-listbox-result-header');
      action.id ||= getUniqueId();
      action.role = 'option';
      action.tabIndex = -1;
      return action;
    });
  }

  get hasCurrent(): boolean {
    return this.#current !== undefined;
  }

  /**
   * Moves to the next or previous action. Without a current action, starts with the first one, or with the last one
   * when moving up. Returns false if there are no more actions.
   */
  move(step: 1 | -1): boolean {
    const index = this.#current ? this.#items.indexOf(this.#current) + step : step > 0 ? 0 : this.#items.length - 1;
    this.#setCurrent(this.#items[index]);
    return this.hasCurrent;
  }

  clearCurrent(): void {
    this.#setCurrent(undefined);
  }

  press(): void {
    this.#current?.click();
  }

  #setCurrent(item: HTMLElement | undefined): void {
    this.#current?.classList.remove('kx-hover');
    this.#current = item;
    item?.classList.add('kx-hover');
    item?.scrollIntoView({ block: 'nearest' });
    this.onCurrentChange(item?.id ?? null);
  }
}
