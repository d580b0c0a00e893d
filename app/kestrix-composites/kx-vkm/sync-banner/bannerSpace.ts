import { TapPause } from '../../../shell/tapPause.ts';

/** Duration of `--motion-enter`, in milliseconds. */
const slideTime = 200;

/** Returns the scrolled element in the middle of the window, if there is one. */
function findScrolledElement(): Element | undefined {
  let element = document.elementFromPoint(innerWidth / 2, innerHeight / 2);
  while (element && element.scrollTop <= 0) element = element.parentElement;
  return element ?? undefined;
}

/**
 * Makes room for the banner at the top of the page. The banner's height depends on its rows and on the user's text
 * size.
 */
export class BannerSpace {
  readonly #page = document.getElementById('globalBody');
  readonly #resizeObserver = new ResizeObserver(([entry]) => this.#setHeight(entry?.contentRect.height ?? 0));
  readonly #tapPause = new TapPause(() => this.#page);
  #height = 0;

  constructor(banner: HTMLElement) {
    this.#resizeObserver.observe(banner);
  }

  release(): void {
    this.#resizeObserver.disconnect();
    this.#setHeight(0);
    this.#tapPause.end();
  }

  /**
   * If the page is at its top, it slides down. If the user has scrolled, the visible content stays in place, since the
   * user may be reading it. Its header moves anyway.
   */
  #setHeight(height: number): void {
    if (!this.#page || height === this.#height) return;
    const { classList, style } = this.#page;
    // While taps are paused, no element can be found by its position.
    this.#tapPause.end();
    const scrolled = findScrolledElement();
    // Must be read before the banner's height changes, since that moves a page that is scrolled to its end.
    const scrollTop = scrolled?.scrollTop ?? 0;
    style.transition = scrolled ? 'none' : '';
    style.setProperty('--banner-height', `${height}px`);
    classList.toggle('vkm-has-banner', height > 0);
    if (scrolled) scrolled.scrollTop = scrollTop + height - this.#height;
    this.#height = height;
    this.#tapPause.start(slideTime);
  }
}
