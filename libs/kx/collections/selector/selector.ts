/*
 * Shows in a checkbox whether a key set contains a row, or all rows, and changes that set when the
 * user clicks. The selectedKeys option is the one source of the checked state: a click computes a
 * new set and stores it there, and the checkbox is then updated from the options, as it is after
 * creation and after any option change.
 */
import { type ElementOf, element } from '../../elements/element.ts';
import { anything, boolean, object, oneOf } from '../../elements/property.ts';
import { type KeySet, KeySetImpl } from '../../providers/keys/keySet.ts';
import { BaseComponent } from '../../widget/baseComponent.ts';
import { defineWidget, type OptionsOf } from '../../widget/bridge/defineWidget.ts';
import type { OptionFlags } from '../../widget/options/flags.ts';
import './selector.css';

const kxSelector = element(
  'kx-selector',
  {
    selectedKeys: object<KeySet>().or(new KeySetImpl()).writeback(),
    /** Key of the row that the checkbox selects. */
    rowKey: anything(),
    /** True if only some of the rows are selected. */
    indeterminate: boolean.or(false),
    /** With "all", the checkbox selects all rows. */
    selectionMode: oneOf('single', 'multiple', 'all').or('multiple'),
  },
  { extension: { _INNER_ELEM: 'input', _GLOBAL_TRANSFER_ATTRS: ['aria-label', 'aria-labelledby'] } },
);

declare global {
  interface HTMLElementTagNameMap {
    'kx-selector': ElementOf<typeof kxSelector>;
  }
}

/** Checkbox that selects one row of a collection, or all of them. */
export class Selector extends BaseComponent<OptionsOf<typeof kxSelector>> {
  static override readonly widgetName = 'kxSelector';
  static override readonly defaults = kxSelector.defaults;

  readonly #indeterminate = document.createElement('span');

  override widget(): HTMLElement {
    return this._getRootElement();
  }

  protected override _ComponentCreate(): void {
    super._ComponentCreate();
    this.element.setAttribute('type', 'checkbox');
    this.element.classList.add('kx-selector-box');
    this.#indeterminate.className = 'kx-indeterminate';
    // The signal removes the listener once it aborts, so no separate cleanup is needed.
    this.element.addEventListener('change', (event) => this.#toggle(event), { signal: this.ended });
    this.#updateCheckbox();
  }

  protected override _setOption(name: string, value: unknown, flags: OptionFlags): void {
    // The option has to be stored first, because the update reads the options again.
    super._setOption(name, value, flags);
    this.#updateCheckbox();
  }

  get #keys(): KeySet {
    return this.option('selectedKeys') ?? new KeySetImpl();
  }

  get #isSelected(): boolean {
    const keys = this.#keys;
    // A set of all keys with exclusions doesn't count as selected. If key 2 is excluded, the box
    // is unchecked, and a click selects everything.
    if (this.option('selectionMode') === 'all') return keys.isAddAll() && keys.deletedValues().size === 0;
    return keys.has(this.option('rowKey'));
  }

  /**
   * The browser has already flipped the box and cleared its indeterminate state when this event
   * arrives. Updating the box afterwards brings both back in line with the options.
   */
  #toggle(originalEvent: Event): void {
    this.option('selectedKeys', this.#toggledKeys(), { _context: { internalSet: true, originalEvent } });
    this.#updateCheckbox();
  }

  /**
   * For row 2 and the keys {1}, multiple mode gives {1, 2} and single mode gives {2}. Deselecting
   * removes just this row's key, except with "all", which clears the set.
   */
  #toggledKeys(): KeySet {
    const [keys, mode, row] = [this.#keys, this.option('selectionMode'), this.option('rowKey')];
    if (mode === 'all') return this.#isSelected ? keys.clear() : keys.addAll();
    if (this.#isSelected) return keys.delete([row]);
    return (mode === 'single' ? keys.clear() : keys).add([row]);
  }

  #updateCheckbox(): void {
    const { element } = this;
    const isIndeterminate = this.option('indeterminate') === true;
    if (element instanceof HTMLInputElement) {
      element.checked = this.#isSelected;
      element.indeterminate = isIndeterminate;
    }
    // An input can't display children, so the mark goes into the root element. Appending it again
    // while it is there doesn't create a second one, and removing it while detached does nothing.
    if (isIndeterminate) this.widget().append(this.#indeterminate);
    else this.#indeterminate.remove();
  }
}

defineWidget(kxSelector, Selector);
