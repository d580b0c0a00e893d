/** Immediately announces changes in a drawing to screen reader users. */
export class LiveRegion {
  readonly #element: HTMLElement;

  constructor(host: Element, id: string) {
    this.#element = document.createElement('div');
    this.#element.id = id;
    this.#element.setAttribute('aria-live', 'assertive');
    // Hides the element from view only. With `display: none`, screen readers would ignore it too.
    Object.assign(this.#element.style, {
      position: 'absolute',
      width: '1px',
      height: '1px',
      overflow: 'hidden',
      clip: 'rect(1px, 1px, 1px, 1px)',
      whiteSpace: 'nowrap',
    });
    host.append(this.#element);
  }

  announce(text: string): void {
    // Replaces the previous announcement. The text is not parsed as HTML, so markup in it is read
    // out literally.
    this.#element.textContent = text;
  }

  remove(): void {
    this.#element.remove();
  }
}
