import { createWidget } from '../../widget/elementWidgets.ts';
import type { Choice, ChoiceState } from './choice.ts';
import { RadioCheckbox } from './radioCheckbox.ts';

/** An input from the application's markup, with its label. Used by sets that aren't custom elements. */
export class InputChoice implements Choice {
  readonly source: HTMLInputElement;
  readonly row = document.createElement('span');
  readonly #box: RadioCheckbox;
  readonly #isDisabled: boolean;

  constructor(readonly input: HTMLInputElement) {
    this.source = input;
    this.#isDisabled = input.disabled;
    this.row.className = 'kx-choice-item';
    const [label] = input.labels ?? [];
    const outermost = label?.contains(input) ? label : input;
    outermost.before(this.row);
    this.row.append(outermost, ...(label && label !== outermost ? [label] : []));
    this.#box = createWidget(RadioCheckbox, input, {});
  }

  get value(): string {
    return this.input.value;
  }

  get isPresent(): boolean {
    return this.row.contains(this.input) && this.row.isConnected;
  }

  show({ isChosen, isDisabled, isReadonly }: ChoiceState): void {
    // Read-only inputs are also disabled, because the label would still toggle a hidden input.
    this.#box.option({ checked: isChosen, disabled: isDisabled || isReadonly || this.#isDisabled });
    this.#box.box.classList.toggle('kx-helper-hidden', isReadonly);
    this.row.classList.toggle('kx-helper-hidden', isReadonly && !isChosen);
  }

  remove(): void {
    this.#box.destroy();
    this.input.disabled = this.#isDisabled;
    this.row.replaceWith(...this.row.childNodes);
  }
}
