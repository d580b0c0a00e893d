/*
 * Builds a row of radio buttons or checkboxes from `kx-option` elements and ties them to the
 * widget's `value`. `#updateButtons` wraps each option in a label with an input and keeps the
 * results in `#buttons`, in document order; `#updateStates` then sets the inputs from the options.
 * A user's change goes the other way: `#handleChange` collects the checked inputs, and the
 * subclass turns their values into the value of the set. A mutation observer rebuilds the buttons
 * when options are added, removed or moved.
 */
import { boolean, string } from '../../elements/property.ts';
import { getUniqueId } from '../../elements/uniqueId.ts';
import { clickPressedItem, measureItems } from '../../kernel/dom/clickPressedItem.ts';
import { keepFocusAmong } from '../../kernel/dom/keepFocusAmong.ts';
import { compareValues } from '../../kernel/equality.ts';
import { BaseComponent } from '../../widget/baseComponent.ts';
import type { OptionsIn } from '../../widget/bridge/defineWidget.ts';
import type { OptionFlags } from '../../widget/options/flags.ts';
import { relocatingSlots } from '../../widget/slotRelocation.ts';
import { _labelledByUpdatedForSet } from '../label/labelledByUtils.ts';
import '../../widget/option/option.ts';
import '../button/button.css';
import './buttonset.css';

/** Properties of both kinds of sets, which add their own `value`. */
export const buttonsetProperties = {
  disabled: boolean.or(false),
  /** IDs of `kx-label` elements. */
  labelledBy: string,
};

export type ButtonsetOptions = OptionsIn<typeof buttonsetProperties> & { value?: unknown };

type OptionElement = HTMLElementTagNameMap['kx-option'];

interface SetButton {
  readonly option: OptionElement;
  readonly button: HTMLLabelElement;
  readonly input: HTMLInputElement;
}

/** Shows `kx-option` elements as a row of connected toggle buttons. */
export abstract class Buttonset<Options extends ButtonsetOptions = ButtonsetOptions> extends BaseComponent<Options> {
  static override readonly widgetName: string = 'kxButtonset';

  /**
   * Shared by the inputs of this set, so that the browser treats its radio buttons as one group,
   * apart from those of other sets.
   */
  readonly #name = getUniqueId();
  #buttons: readonly SetButton[] = [];
  #labels = '';

  protected abstract _GetInputType(): 'checkbox' | 'radio';

  protected abstract _IsPressed(value: unknown): boolean;

  /** Returns the value of the set for the values of the pressed buttons. */
  protected abstract _ToValue(pressed: readonly unknown[]): unknown;

  override GetFocusElement(): HTMLElement {
    // Radio sets prefer the checked input. With a disabled `a`, then `b` and a checked `c`, the
    // result is `c`; with nothing checked it's `b`. Checkbox sets give the first enabled input. If
    // none is enabled, the element itself is the result.
    const inputs = this.#buttons.map(({ input }) => input).filter(({ disabled }) => !disabled);
    const pressed = this._GetInputType() === 'radio' ? inputs.find(({ checked }) => checked) : undefined;
    return pressed ?? inputs[0] ?? this.element;
  }

  override refresh(): void {
    super.refresh();
    this.#updateButtons();
  }

  protected override _ComponentCreate(): void {
    super._ComponentCreate();
    const { element, ended } = this;
    this.uniqueId();
    element.classList.add('kx-buttonset', 'kx-component');
    element.role = this._GetInputType() === 'radio' ? 'radiogroup' : 'group';
    element.addEventListener('change', (event) => this.#handleChange(event), { signal: ended });
    this.#updateLabels();
    this.#updateButtons();
  }

  protected override _SetupResources(): void {
    super._SetupResources();
    const { element } = this;
    const signal = this.resources;
    const items = {
      findKey: (target: EventTarget | null) =>
        this.#buttons.find(({ button }) => target instanceof Node && button.contains(target))?.option.value,
      findElement: (wanted: unknown) => this.#buttons.find(({ option }) => compareValues(option.value, wanted))?.button,
      getDrawn: () => this.#buttons.map(({ option, button }) => [option.value, button] as const),
    };
    clickPressedItem(element, items, signal);
    const places = measureItems(element, signal);
    // The application's bindings add and remove options.
    const observer = new MutationObserver(() => {
      const options = [...this.element.querySelectorAll('kx-option')];
      const isUnchanged = ({ option, button }: SetButton, at: number) =>
        options[at] === option && button.contains(option);
      // Wrapping options changes the observed subtree as well, so the observer is also called for
      // this class's own work and stops here. The length must be compared because `every` sees
      // only existing buttons: with buttons for A and B, an appended C would go unnoticed.
      if (options.length === this.#buttons.length && this.#buttons.every(isUnchanged)) return;
      places.remember();
      // A function, so that each call reads the buttons of that moment. `#updateButtons` replaces
      // the list.
      const choices = () => this.#buttons.map(({ input, option }) => ({ input, value: option.value }));
      keepFocusAmong(this.element, choices, () => this.#updateButtons());
    });
    observer.observe(element, { childList: true, subtree: true });
    signal.addEventListener('abort', () => observer.disconnect());
  }

  protected override _setOption(name: string, value: unknown, flags: OptionFlags): void {
    super._setOption(name, value, flags);
    if (name === 'labelledBy') this.#updateLabels();
    else this.#updateStates();
  }

  #handleChange(event: Event): void {
    const pressed = this.#buttons.filter(({ input }) => input.checked);
    // The values are in document order: with `a` and `c` checked out of three, `_ToValue` gets
    // both in that order, and with none checked it gets an empty array.
    const value = this._ToValue(pressed.map(({ option }) => option.value));
    this.writeOption('value', value, { _context: { originalEvent: event, internalSet: true, writeback: true } });
    this.#updateStates();
  }

  #updateButtons(): void {
    const existingButtons = new Map(this.#buttons.map((each) => [each.option, each]));
    relocatingSlots(() => {
      this.#buttons = [...this.element.querySelectorAll('kx-option')].map((option) => {
        const existing = existingButtons.get(option);
        if (!existing) return this.#makeButton(option);
        // What is left in the map after the loop are buttons whose options are gone. They're
        // removed below.
        existingButtons.delete(option);
        // Bindings move only the option. Its button must follow instead of being replaced, because the user may be
        // pressing it.
        if (!existing.button.contains(option)) {
          // The button goes to the option's new place before it takes the option in. In the
          // reverse order it would have to be inserted into itself, which the DOM rejects.
          option.before(existing.button);
          existing.button.append(option);
        }
        return existing;
      });
      for (const { button } of existingButtons.values()) button.remove();
    });
    const show = () => this.#updateStates();
    for (const { option } of this.#buttons) option.customOptionRenderer = show;
    show();
  }

  #makeButton(option: OptionElement): SetButton {
    // A label activates the input that it contains, so a click on the option's content toggles the
    // input.
    const button = document.createElement('label');
    const input = document.createElement('input');
    input.type = this._GetInputType();
    input.name = this.#name;
    input.setAttribute('data-kx-internal', '');
    option.before(button);
    button.append(input, option);
    return { option, button, input };
  }

  #updateStates(): void {
    const isDisabled = this.readOption('disabled') === true;
    for (const { option, button, input } of this.#buttons) {
      input.disabled = isDisabled || option.disabled === true;
      // The default is what the browser restores when the form is reset.
      input.defaultChecked = this._IsPressed(option.value);
      // Once a user has toggled an input, `defaultChecked` no longer changes what is checked, so
      // both are set. Neither assignment fires `change`, so this doesn't lead back to
      // `#handleChange`.
      input.checked = input.defaultChecked;
      input.ariaLabel = option.ariaLabel;
      button.className = `kx-button kx-buttonset-button ${input.disabled ? 'kx-disabled' : 'kx-enabled'}`;
    }
  }

  #updateLabels(): void {
    const { element } = this;
    const labels = String(this.readOption('labelledBy') ?? '');
    // Gets the previous IDs along with the new ones, which `#labels` then keeps for the next
    // change.
    _labelledByUpdatedForSet.call(this, element.id, this.#labels, labels, [element]);
    this.#labels = labels;
  }
}
