import '../../kernel/theme/index.css';

const id = '__kx_popup_liveregion';
/** Screen readers miss texts that come together with their region, in milliseconds. */
const delay = 100;

/** Lets popups tell screen readers of themselves. All of them share one region, which is there as long as one needs it. */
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

  /** Has a text read once, after what is being read now. */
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
