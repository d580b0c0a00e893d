import '../../kernel/theme/index.css';

interface SkipLinkOptions {
  /** Whether the link comes before the element that it belongs to, and not after it. */
  readonly insertBefore?: boolean;
  /** Whether the keys pressed on it are kept from what it stands in. */
  readonly preventKeyEvents?: boolean;
}

/** A link for screen readers alone, which leads into a popup or out of it. */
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
    const keep = (event: Event) => event.stopPropagation();
    for (const type of ['keydown', 'keyup', 'keypress']) link.addEventListener(type, keep, { signal });
  }

  getLink(): HTMLAnchorElement {
    return this.#link;
  }

  destroy(): void {
    this.#ended.abort();
    this.#link.remove();
  }
}
