/*
 * Wraps an existing input in a span and keeps its checked and disabled state equal to the widget's
 * options. State flows both ways: a `change` event of the input writes the `checked` option, and
 * `_setOption` copies the options back to the input through `#show`. At creation the input's own
 * state is the starting point.
 */
import { BaseComponent } from '../../widget/baseComponent.ts';
import type { BaseOptions } from '../../widget/optionOwner.ts';
import type { OptionFlags } from '../../widget/options/flags.ts';

export interface RadioCheckboxOptions extends BaseOptions {
  checked?: boolean;
}

/** The checkbox or radio button of a choice, in a wrapper element. */
export class RadioCheckbox extends BaseComponent<RadioCheckboxOptions> {
  static override readonly widgetName: string = '_kxRadioCheckbox';
  static override readonly defaults: object = { checked: false, disabled: false };

  readonly box = document.createElement('span');
  /**
   * `#show` overwrites `defaultChecked`, so the first value is kept here for `destroy` to put
   * back.
   */
  readonly #defaultChecked = this.input.defaultChecked;

  get input(): HTMLInputElement {
    const { element } = this;
    if (element instanceof HTMLInputElement) return element;
    throw new Error('The element of a RadioCheckbox must be an input.');
  }

  override destroy(): void {
    super.destroy();
    this.element.classList.remove('kx-checkbox', 'kx-radio', 'kx-selected');
    this.input.defaultChecked = this.#defaultChecked;
    // The input sits inside `box`, so this moves it out to where the wrapper stood.
    this.box.replaceWith(this.element);
  }

  protected override _InitOptions(givenOptions: RadioCheckboxOptions): void {
    super._InitOptions(givenOptions);
    const { checked, disabled } = this.input;
    // Given options come last and win: an input that is checked in the markup but created with
    // `checked: false` ends up unchecked.
    this.writeOptions({ checked, disabled, ...givenOptions }, { _context: { internalSet: true, skipEvent: true } });
  }

  protected override _ComponentCreate(): void {
    super._ComponentCreate();
    const { input, box } = this;
    box.className = 'kx-choice-box';
    input.classList.add(input.type === 'radio' ? 'kx-radio' : 'kx-checkbox');
    input.before(box);
    box.append(input);
    input.addEventListener('change', () => this.option('checked', input.checked), { signal: this.ended });
    this.#show();
  }

  protected override _setOption(name: string, value: unknown, flags: OptionFlags): void {
    super._setOption(name, value, flags);
    this.#show();
  }

  #show(): void {
    const { input } = this;
    input.checked = this.option('checked') === true;
    // Keeps the current state when the surrounding form is reset.
    input.defaultChecked = input.checked;
    input.disabled = this.option('disabled') === true;
    if (input.type === 'radio') input.classList.toggle('kx-selected', input.checked);
  }
}
