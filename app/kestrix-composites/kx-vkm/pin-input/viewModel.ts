import type { ViewModel, ViewModelContext, ViewModelPropertyChange } from 'kxs/kxcomposite';
import { observable } from 'kxs/kxobservable';
import { say } from '../../../i18n/login.ts';

export interface PinProperties {
  numOfInputs: number | string;
  showError: boolean;
  buttonText: string;
  invalidNotificationText: string;
}

/** Moves the focus from box to box while the user types. */
export class PinViewModel implements ViewModel<PinProperties> {
  readonly isButtonDisabled = observable(true);
  readonly showerror;
  /** One entry for each box. Only the number of entries matters. */
  readonly dataVar: readonly undefined[];

  #pin = '';
  #focusTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly context: ViewModelContext<PinProperties>) {
    const { numOfInputs, showError } = context.properties;
    this.showerror = observable(Boolean(showError));
    this.dataVar = Array.from({ length: Math.max(1, Math.trunc(Number(numOfInputs)) || 1) });
  }

  readonly labelOf = (index: number): string => say('accessibility.pinDigit', index + 1, this.dataVar.length);

  connected({ element }: ViewModelContext<PinProperties>): void {
    element.classList.add('kx-vkm-component');
    // The bindings create the boxes after this call.
    this.#focusTimer = setTimeout(() => this.#boxes[0]?.focus(), 10);
  }

  disconnected(): void {
    clearTimeout(this.#focusTimer);
  }

  propertyChanged({ property, value }: ViewModelPropertyChange): void {
    if (property !== 'showError') return;
    this.showerror.value = Boolean(value);
    if (value) this.#clearBoxes();
  }

  /** Ignores keys that would type anything but a digit. Keys such as Tab keep working. */
  readonly onKeyDown = (event: KeyboardEvent): void => {
    const { key, target, ctrlKey, metaKey } = event;
    if (key.length === 1 && !/\d/.test(key) && !ctrlKey && !metaKey) event.preventDefault();
    if (key !== 'Backspace' || !(target instanceof HTMLInputElement) || target.value) return;
    event.preventDefault();
    const previous = this.#moveFocus(target, -1);
    if (previous) previous.value = '';
    this.#readPin();
  };

  /** Checks the typed text as well, since on-screen keyboards often don't report which key was pressed. */
  readonly onBeforeInput = (event: InputEvent): void => {
    const { data, target } = event;
    if (!data || !(target instanceof HTMLInputElement)) return;
    if (!/^\d+$/.test(data)) event.preventDefault();
    // The box has room for one digit, so a new digit replaces the old one.
    else target.value = '';
  };

  readonly onInputAction = ({ target }: Event): void => {
    if (!(target instanceof HTMLInputElement)) return;
    target.value = target.value.replace(/\D/g, '');
    if (target.value) this.#moveFocus(target, 1);
    this.#readPin();
  };

  readonly submit = (): void => {
    this.context.element.dispatchEvent(new CustomEvent('pinCollection', { detail: this.#pin }));
    // Clears the boxes here, since `showError` doesn't change after a second wrong PIN in a row.
    if (this.showerror.value) this.#clearBoxes();
  };

  get #boxes(): readonly HTMLInputElement[] {
    return [...this.context.element.querySelectorAll<HTMLInputElement>('.digit-element')];
  }

  /** Clears the boxes after a wrong PIN. */
  #clearBoxes(): void {
    const boxes = this.#boxes;
    for (const box of boxes) box.value = '';
    boxes[0]?.focus();
    this.#readPin();
  }

  #readPin(): void {
    this.#pin = this.#boxes.map(({ value }) => value).join('');
    this.isButtonDisabled.value = this.#pin.length !== this.dataVar.length;
  }

  #moveFocus(box: HTMLInputElement, step: 1 | -1): HTMLInputElement | undefined {
    const boxes = this.#boxes;
    const next = boxes[boxes.indexOf(box) + step];
    next?.focus();
    return next;
  }
}
