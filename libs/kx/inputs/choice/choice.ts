import { getUniqueId } from '../../elements/uniqueId.ts';
import { createWidget } from '../../widget/elementWidgets.ts';
import { RadioCheckbox } from './radioCheckbox.ts';

export type OptionElement = HTMLElementTagNameMap['kx-option'];

export function isOption(element: Element | null | undefined): element is OptionElement {
  return element?.localName === 'kx-option';
}

/** Properties that all choices of a set share. */
export interface ChoiceTraits {
  readonly type: 'checkbox' | 'radio';
  readonly name: string;
  readonly tabIndex: number;
}

/** Current state of a choice. */
export interface ChoiceState {
  readonly isChosen: boolean;
  readonly isDisabled: boolean;
  readonly isReadonly: boolean;
  /** Text between this choice and the next, when only the chosen ones are shown. */
  readonly separator: string;
}

/** One of the choices in a set. */
export interface Choice {
  /** The application's element for the choice. */
  readonly source: Element;
  readonly input: HTMLInputElement;
  /** Contains the input and its label. */
  readonly row: HTMLElement;
  readonly value: unknown;
  /** False if the application has removed the element. */
  readonly isPresent: boolean;
  show(state: ChoiceState): void;
  remove(): void;
}

const copiedAttributes = ['aria-label', 'aria-labelledby'];

/** A `kx-option` in a set, shown as a row with an input and a label. */
export class OptionChoice implements Choice {
  readonly row = document.createElement('span');
  readonly #label = document.createElement('label');
  readonly #separator = document.createElement('span');
  readonly #input = document.createElement('input');
  readonly #box: RadioCheckbox;

  constructor(
    readonly source: OptionElement,
    { type, name, tabIndex }: ChoiceTraits,
  ) {
    const option = this.source;
    const input = this.#input;
    option.id ||= getUniqueId();
    input.type = type;
    input.id = `${option.id}|${type === 'radio' ? 'rb' : 'cb'}`;
    input.name = name;
    input.tabIndex = tabIndex;
    input.setAttribute('data-kx-option-id', option.id);
    input.setAttribute('data-kx-internal', '');
    this.#separator.setAttribute('data-kx-internal', '');
    this.row.className = 'kx-choice-item';
    this.row.append(input, this.#label);
    this.place();
    this.#box = createWidget(RadioCheckbox, input, {});
  }

  get input(): HTMLInputElement {
    return this.#input;
  }

  get value(): unknown {
    return this.source.value;
  }

  get isPresent(): boolean {
    return this.#label.contains(this.source) && this.row.isConnected;
  }

  /**
   * Puts the option back into its row if a binding has moved the option out of it. Reuses the row, since the user may
   * be pressing its input.
   */
  place(): void {
    if (this.isPresent) return;
    this.source.before(this.row);
    this.#label.prepend(this.source);
  }

  show({ isChosen, isDisabled, isReadonly, separator }: ChoiceState): void {
    const { source: option } = this;
    const input = this.#input;
    const label = this.#label;
    input.value = String(option.value ?? '');
    for (const name of copiedAttributes) {
      const value = option.getAttribute(name);
      if (value === null) input.removeAttribute(name);
      else input.setAttribute(name, value);
    }
    this.#box.option({ checked: isChosen, disabled: isDisabled || option.disabled === true });
    this.row.classList.toggle('kx-helper-hidden', isReadonly && !isChosen);
    label.classList.toggle('kx-helper-hidden', !isReadonly && !option.textContent?.trim());
    label.classList.toggle('kx-checkbox-label', isReadonly);
    // Removes the input instead of hiding it, since the label would still toggle a hidden input.
    if (isReadonly) this.#box.box.remove();
    else if (!this.#box.box.parentElement) this.row.prepend(this.#box.box);
    label.htmlFor = isReadonly ? '' : input.id;
    this.#separator.textContent = separator;
    if (separator) label.append(this.#separator);
    else this.#separator.remove();
  }

  remove(): void {
    this.#box.destroy();
    this.row.remove();
  }
}
