import '../../kernel/theme/index.css';

const id = '__kx_popup_liveregion';
/**
 * Delay before a text is added, in milliseconds. Screen readers miss texts that are added together with their region.
 */
const delay = 100;

/**
 * Lets popups announce themselves to screen readers. All popups share one region, which exists only while one of them
 * needs it.
 */
export class PopupLiveRegion {
  static readonly #users = new Set<PopupLiveRegion>();

  #timer: ReturnType<typeof setTimeout> | undefined;

  constructor() {
    PopupLiveRegion.#users.add(this);
    if (document.getElementById(id)) return;
    const region = document.createElement('div');
    region.id = id;
    region.role = 'log';
    region.ariaLive = 'polite';
    region.ariaRelevant = 'additions';
    region.className = 'kx-helper-hidden-accessible';
    document.body.append(region);
  }

  /** Makes screen readers read a text once, when they have finished the current one. */
  announce(message: string): void {
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => {
      const text = document.createElement('div');
      text.textContent = message;
      document.getElementById(id)?.replaceChildren(text);
    }, delay);
  }

  destroy(): void {
    clearTimeout(this.#timer);
    PopupLiveRegion.#users.delete(this);
    if (PopupLiveRegion.#users.size === 0) document.getElementById(id)?.remove();
  }
}
