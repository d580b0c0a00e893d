/** Replaces a read-only input. It shows the whole text, and can be focused with the keyboard. */
export class ReadonlyText {
  readonly element = document.createElement('div');
  readonly #wrapper = document.createElement('div');

  constructor(private readonly input: HTMLElement) {
    this.#wrapper.className = 'kx-text-field-readonly-div';
    this.element.className = 'kx-text-field-readonly';
    this.element.role = 'textbox';
    this.element.ariaReadOnly = 'true';
    this.#wrapper.append(this.element);
    input.before(this.#wrapper);
  }

  show(isShown: boolean, text: string): void {
    this.#wrapper.hidden = !isShown;
    this.input.hidden = isShown;
    this.element.tabIndex = this.input.tabIndex;
    this.element.textContent = text;
  }

  /** Copies the accessible name and description of the input. */
  copyAccessibleName(labelIds: string): void {
    for (const name of ['aria-label', 'aria-describedby']) this.#set(name, this.input.getAttribute(name));
    this.#set('aria-labelledby', labelIds || this.input.getAttribute('aria-labelledby'));
  }

  #set(name: string, value: string | null): void {
    if (value === null) this.element.removeAttribute(name);
    else this.element.setAttribute(name, value);
  }
}
