import { Context } from '../../kernel/busy/context.ts';
import { Translations } from '../../kernel/l10n/translations.ts';
import { Logger } from '../../kernel/logger.ts';
import { type PanelTexts, PullPanel } from './panel.ts';
import './pullToRefresh.css';

export interface PullOptions extends PanelTexts {
  /** Distance that the user has to pull, in pixels. Defaults to the height of the panel. */
  readonly threshold?: number;
  /** Element whose busy context is used for the refresh. Defaults to the host. */
  readonly refresher?: Element;
}

/** Fetches new data. If it rejects, the panel closes silently, and the caller must notify the user. */
export type Refresh = () => Promise<unknown>;

/** The panel opens by this share of the distance that the finger moves. */
const resistance = 0.5;

/** Distance that a finger must move before its direction is determined, in pixels. */
const directionThreshold = 6;

const hiddenClass = 'kx-helper-hidden-accessible';

const translate = (key: string) => Translations.getTranslatedString(`kx-pullToRefresh.${key}`);

class Puller {
  readonly #container = document.createElement('div');
  readonly #link = document.createElement('a');
  readonly #liveRegion = document.createElement('div');
  readonly #panel: PullPanel;
  readonly #ended = new AbortController();
  /** Where the current touch began. Undefined if the touch can't open the panel. */
  #start: { readonly x: number; readonly y: number } | undefined;
  #isPulling = false;
  /** True from the release until the panel has closed. */
  #isRefreshing = false;

  constructor(
    private readonly host: HTMLElement,
    private readonly refresh: Refresh,
    private readonly options: PullOptions,
  ) {
    this.#panel = new PullPanel(options);
    this.#makeAccessible();
    this.#container.className = 'kx-pulltorefresh';
    this.#container.append(this.#link, this.#liveRegion, this.#panel.element);
    host.prepend(this.#container);
    host.classList.add('kx-pulltorefresh-host');
    const { signal } = this.#ended;
    host.addEventListener('touchstart', (event) => this.#handleTouchStart(event), { passive: true, signal });
    host.addEventListener('touchmove', (event) => this.#pull(event), { passive: false, signal });
    for (const type of ['touchend', 'touchcancel'] as const) {
      host.addEventListener(type, ({ type: eventType }) => this.#endPull(eventType === 'touchcancel'), { signal });
    }
  }

  end(): void {
    this.#ended.abort();
    this.#container.remove();
    this.host.classList.remove('kx-pulltorefresh-host');
  }

  get #threshold(): number {
    return this.options.threshold ?? this.#panel.openHeight;
  }

  /** Adds a link for users who can't pull. It's visible only while it has the focus. */
  #makeAccessible(): void {
    const link = this.#link;
    link.href = '#';
    link.className = hiddenClass;
    link.textContent = translate('ariaRefreshLink');
    link.addEventListener('focus', () => link.classList.remove(hiddenClass));
    link.addEventListener('blur', () => link.classList.add(hiddenClass));
    link.addEventListener('click', (event) => {
      event.preventDefault();
      void this.#runRefresh();
    });
    this.#liveRegion.className = hiddenClass;
    this.#liveRegion.ariaLive = 'polite';
  }

  #handleTouchStart({ touches }: TouchEvent): void {
    const [touch] = touches;
    const mayPull = touches.length === 1 && this.host.scrollTop <= 0 && !this.#isRefreshing;
    if (mayPull && touch) this.#start = { x: touch.clientX, y: touch.clientY };
    else this.#endPull(true);
  }

  #pull(event: TouchEvent): void {
    const [touch] = event.touches;
    if (!this.#start || !touch) return;
    const [x, y] = [touch.clientX - this.#start.x, touch.clientY - this.#start.y];
    if (!this.#isPulling) {
      if (Math.hypot(x, y) < directionThreshold) return;
      // Other directions scroll the content, or belong to an element inside it.
      if (y < Math.abs(x) || !event.cancelable) {
        this.#start = undefined;
        return;
      }
      this.#isPulling = true;
    }
    event.preventDefault();
    const distance = Math.max(0, y) * resistance;
    this.#panel.pullTo(distance, distance / this.#threshold);
  }

  #endPull(isCancelled: boolean): void {
    this.#start = undefined;
    if (!this.#isPulling) return;
    this.#isPulling = false;
    const isFarEnough = this.#panel.element.offsetHeight >= this.#threshold;
    if (isFarEnough && !isCancelled) void this.#runRefresh();
    else void this.#panel.animateHeightTo(0);
  }

  async #runRefresh(): Promise<void> {
    if (this.#isRefreshing) return;
    this.#isRefreshing = true;
    const { host, options } = this;
    const endBusyState = Context.getContext(options.refresher ?? host)
      .getBusyContext()
      .addBusyState({ description: 'PullToRefresh:handleRelease' });
    const panel = this.#panel;
    const detail = { panel: panel.element, height: panel.openHeight };
    try {
      host.dispatchEvent(new CustomEvent('release', { detail }));
      panel.showLoading(true);
      const [isRefreshed] = await Promise.all([this.#tryRefresh(), panel.animateHeightTo(detail.height)]);
      if (isRefreshed) this.#liveRegion.textContent = translate('ariaRefreshCompleteLink');
      await panel.animateHeightTo(0);
      if (isRefreshed && !this.#ended.signal.aborted) host.dispatchEvent(new CustomEvent('complete', { detail }));
    } finally {
      panel.showLoading(false);
      this.#liveRegion.textContent = '';
      this.#isRefreshing = false;
      endBusyState();
    }
  }

  async #tryRefresh(): Promise<boolean> {
    try {
      await this.refresh();
      return true;
    } catch (error) {
      Logger.info('PullToRefresh: Failed to refresh:\n%o', error);
      return false;
    }
  }
}

const pullers = new WeakMap<HTMLElement, Puller>();

/**
 * Lets the user refresh a scrolling element by pulling down its content. The element fires "release" when the refresh
 * begins, and "complete" when it has succeeded.
 */
function attach(host: HTMLElement, refresh: Refresh, options: PullOptions = {}): void {
  detach(host);
  pullers.set(host, new Puller(host, refresh, options));
}

function detach(host: HTMLElement): void {
  pullers.get(host)?.end();
  pullers.delete(host);
}

export const PullToRefresh = { attach, detach } as const;
