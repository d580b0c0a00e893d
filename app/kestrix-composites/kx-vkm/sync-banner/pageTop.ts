/** Has the page make room for the banner, however high its rows and the user's text size make it. */
export class PageTop {
  readonly #page = document.getElementById('globalBody');
  readonly #sizes = new ResizeObserver(([entry]) => {
    const height = entry?.contentRect.height ?? 0;
    this.#page?.style.setProperty('--banner-height', `${height}px`);
  });

  constructor(banner: HTMLElement) {
    this.#sizes.observe(banner);
  }

  setTaken(isTaken: boolean): void {
    this.#page?.classList.toggle('vkm-has-banner', isTaken);
  }

  release(): void {
    this.#sizes.disconnect();
    this.setTaken(false);
  }
}
