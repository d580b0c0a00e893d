/** What the user has scrolled in the middle of the window, if anything. */
function findScrolled(): Element | undefined {
  let element = document.elementFromPoint(innerWidth / 2, innerHeight / 2);
  while (element && element.scrollTop <= 0) element = element.parentElement;
  return element ?? undefined;
}

/** Has the page make room for the banner, however high its rows and the user's text size make it. */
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

  /** The page slides down at its top. Further down, what the user reads or is about to tap stays where it is. */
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
