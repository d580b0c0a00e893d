/** Returns the scrolled element in the middle of the window, if there is one. */
function findScrolled(): Element | undefined {
  let element = document.elementFromPoint(innerWidth / 2, innerHeight / 2);
  while (element && element.scrollTop <= 0) element = element.parentElement;
  return element ?? undefined;
}

/**
 * Makes room for the banner at the top of the page. The banner's height depends on its rows and on the user's text
 * size.
 */
export class PageTop {
  readonly #page = document.getElementById('globalBody');
  readonly #sizes = new ResizeObserver(([entry]) => this.#setRoom(entry?.contentRect.height ?? 0));
  #room = 0;

  constructor(banner: HTMLElement) {
    this.#sizes.observe(banner);
  }

  release(): void {
    this.#sizes.disconnect();
    this.#setRoom(0);
  }

  /**
   * At its top, the page slides down. Further down, the content stays in place, since the user may be reading it or
   * about to tap it.
   */
  #setRoom(room: number): void {
    if (!this.#page || room === this.#room) return;
    const { classList, style } = this.#page;
    const scrolled = findScrolled();
    style.transition = scrolled ? 'none' : '';
    style.setProperty('--banner-height', `${room}px`);
    classList.toggle('vkm-has-banner', room > 0);
    if (scrolled) scrolled.scrollTop += room - this.#room;
    this.#room = room;
  }
}
