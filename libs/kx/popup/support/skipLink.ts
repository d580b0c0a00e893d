import '../../kernel/theme/index.css';

interface SkipLinkOptions {
  /** Whether the link comes before the element that it belongs to, instead of after it. */
  readonly insertBefore?: boolean;
  /** Whether to hide keys that are pressed on the link from its ancestors. */
  readonly preventKeyEvents?: boolean;
}

/** A link that only screen readers see. It leads into a popup or out of it. */
export class PopupSkipLink {
  readonly #link: HTMLAnchorElement;
  readonly #ended = new AbortController();

  constructor(sibling: Element, message: string, callback: () => void, id: string, options: SkipLinkOptions = {}) {
    const existing = document.getElementById(id);
    this.#link = existing instanceof HTMLAnchorElement ? existing : document.createElement('a');
    const link = this.#link;
    link.id = id;
    link.href = '#';
    link.role = 'link';
    link.tabIndex = -1;
    link.classList.add('kx-helper-hidden-accessible');
    link.textContent = message;
    sibling.insertAdjacentElement(options.insertBefore ? 'beforebegin' : 'afterend', link);
    const { signal } = this.#ended;
    const activate = (event: Event) => {
      event.preventDefault();
      callback();
    };
    link.addEventListener('click', activate, { signal });
    if (!options.preventKeyEvents) return;
    const stopEvent = (event: Event) => event.stopPropagation();
    for (const type of ['keydown', 'keyup', 'keypress']) link.addEventListener(type, stopEvent, { signal });
  }

  getLink(): HTMLAnchorElement {
    return this.#link;
  }

  destroy(): void {
    this.#ended.abort();
    this.#link.remove();
  }
}
