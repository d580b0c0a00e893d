/*
 * Keeps three elements at the root of the grid and shows or hides them on request. Overlapping
 * loads share one counter and one timer, and each caller of `showLoading` gets a function that
 * ends its own share. The empty text and the failure alert share one element, so the later of the
 * two replaces the earlier. Nothing is visible before `attach` has put the elements into the root.
 */
import { toMilliseconds } from '../../kernel/animation/times.ts';
import { ThemeUtils } from '../../kernel/theme/themeUtils.ts';
import { gridClass } from '../classes.ts';
import type { GridHost } from './host.ts';
import type { StatusPart } from './parts.ts';

const delayVariable = '--kx-private-core-global-loading-indicator-delay-duration';

/**
 * Shows messages while cells are loading, if there are none, if there are more than the grid can show, or if loading
 * has failed.
 */
export class GridStatus implements StatusPart {
  readonly #loading = document.createElement('div');
  readonly #message = document.createElement('div');
  readonly #limit = document.createElement('div');
  #loadingCount = 0;
  #timer: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly host: GridHost) {}

  attach(ended: AbortSignal): void {
    const { root, id } = this.host;
    this.#loading.className = gridClass.status;
    this.#loading.role = 'status';
    this.#loading.hidden = true;
    this.#message.className = gridClass.emptyText;
    this.#message.id = `${id}:empty`;
    this.#message.hidden = true;
    this.#limit.className = gridClass.limit;
    this.#limit.role = 'status';
    this.#limit.hidden = true;
    root.append(this.#loading, this.#message, this.#limit);
    ended.addEventListener('abort', () => clearTimeout(this.#timer));
  }

  showLoading(): () => void {
    const [delay = ''] = ThemeUtils.getCachedCSSVarValues([delayVariable]);
    this.#loadingCount++;
    // Only the first of several overlapping loads starts the delay. The timer stays set after it
    // has fired, so later loads don't start another until the count is back at 0.
    this.#timer ??= setTimeout(() => {
      this.#loading.hidden = false;
      this.#loading.textContent = this.host.translate('msgFetchingData');
    }, toMilliseconds(delay));
    let hasEnded = false;
    return () => {
      // A second call would count down for somebody else's load and hide the message too early.
      if (hasEnded) return;
      hasEnded = true;
      if (--this.#loadingCount > 0) return;
      clearTimeout(this.#timer);
      this.#timer = undefined;
      this.#loading.hidden = true;
    };
  }

  showEmpty(isEmpty: boolean): void {
    this.#message.role = null;
    this.#message.hidden = !isEmpty;
    if (isEmpty) this.#message.textContent = this.host.translate('msgNoData');
  }

  showLimit(maxCount: number | undefined): boolean {
    const isHidden = maxCount === undefined;
    const text = isHidden ? '' : this.host.translate('msgMaxCount', { maxCount });
    // Setting the same limit again changes nothing, and `false` tells the caller so.
    if (this.#limit.textContent === text) return false;
    this.#limit.hidden = isHidden;
    this.#limit.textContent = text;
    return true;
  }

  showFailure(retry: () => void): () => void {
    const text = document.createElement('p');
    text.textContent = this.host.translate(this.host.cells.size > 0 ? 'msgFetchFailed' : 'msgNothingFetched');
    const button = document.createElement('button');
    button.type = 'button';
    button.className = 'vkm-button vkm-button-outline';
    button.textContent = this.host.translate('labelRetry');
    button.addEventListener('click', () => {
      this.#message.hidden = true;
      retry();
    });
    this.#message.role = 'alert';
    this.#message.replaceChildren(text, button);
    this.#message.hidden = false;
    return () => {
      // `showEmpty` or a later failure may have replaced this text, and their message must stay.
      if (text.parentElement === this.#message) this.#message.hidden = true;
    };
  }
}
