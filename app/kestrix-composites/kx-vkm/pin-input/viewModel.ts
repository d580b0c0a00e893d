import type { ViewModel, ViewModelContext, ViewModelPropertyChange } from 'kxs/kxcomposite';
import { observable } from 'kxs/kxobservable';
import { Translations } from 'kxs/kxtranslation';

interface PinProperties {
  numOfInputs: number | string;
  showError: boolean;
  buttonText: string;
  invalidNotificationText: string;
}

/** Moves from box to box with the digits that are typed. */
export class PinViewModel implements ViewModel<PinProperties> {
  readonly isButtonDisabled = observable(true);
  readonly showerror;
  readonly dataVar: readonly undefined[];

  #pin = '';
  #focusTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly context: ViewModelContext<PinProperties>) {
    const { numOfInputs, showError } = context.properties;
    this.showerror = observable(Boolean(showError));
    this.dataVar = Array.from({ length: Math.max(1, Math.trunc(Number(numOfInputs)) || 1) });
  }

  readonly labelOf = (index: number): string =>
    Translations.getTranslatedString('accessibility.pinDigit', index + 1, this.dataVar.length);

  connected({ element }: ViewModelContext<PinProperties>): void {
    element.classList.add('kx-vkm-component');
    // The boxes come with the bindings.
    this.#focusTimer = setTimeout(() => this.#boxes[0]?.focus(), 10);
  }

  disconnected(): void {
    clearTimeout(this.#focusTimer);
  }

  propertyChanged({ property, value }: ViewModelPropertyChange): void {
    if (property === 'showError') this.showerror.value = Boolean(value);
  }

  /** Keys that write something else than a digit do nothing. Those that lead away from the box stay what they are. */
  readonly onKeyDown = (event: KeyboardEvent): void => {
    const { key, target, ctrlKey, metaKey } = event;
    if (key.length === 1 && !/\d/.test(key) && !ctrlKey && !metaKey) event.preventDefault();
    // An empty box has nothing to delete, so it will not tell.
    if (key === 'Backspace' && target instanceof HTMLInputElement && !target.value) this.#move(target, -1);
  };

  /** Keyboards on the screen often tell no key before they write. */
  readonly onBeforeInput = (event: InputEvent): void => {
    const { data, target } = event;
    if (!data || !(target instanceof HTMLInputElement)) return;
    const isFull = target.value !== '' && target.selectionStart === target.selectionEnd;
    if (!/^\d+$/.test(data) || isFull) event.preventDefault();
    if (/^\d+$/.test(data) && isFull) this.#move(target, 1);
  };

  readonly onInputAction = ({ target }: Event): void => {
    if (!(target instanceof HTMLInputElement)) return;
    target.value = target.value.replace(/\D/g, '');
    this.#move(target, target.value ? 1 : -1);
    this.#pin = this.#boxes.map(({ value }) => value).join('');
    this.isButtonDisabled.value = this.#pin.length !== this.dataVar.length;
  };

  readonly submit = (): void => {
    this.context.element.dispatchEvent(new CustomEvent('pinCollection', { detail: this.#pin }));
  };

  get #boxes(): readonly HTMLInputElement[] {
    return [...this.context.element.querySelectorAll<HTMLInputElement>('.digit-element')];
  }

  #move(box: HTMLInputElement, step: 1 | -1): void {
    const boxes = this.#boxes;
    boxes[boxes.indexOf(box) + step]?.focus();
  }
}
