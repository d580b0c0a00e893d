import { toMilliseconds } from '../../kernel/animation/times.ts';
import { ThemeUtils } from '../../kernel/theme/themeUtils.ts';
import type { ListHost } from './listHost.ts';
import type { ListItem } from './listItems.ts';

const delayVariable = '--kx-private-core-global-loading-indicator-delay-duration';
/** Number of skeletons that announce more rows. */
const skeletonCount = 3;
const minimumRowHeight = 20;

function getDelay(): number {
  const [delay = ''] = ThemeUtils.getCachedCSSVarValues([delayVariable]);
  return toMilliseconds(delay);
}

function makeSkeleton(tag: 'div' | 'li'): HTMLElement {
  const skeleton = document.createElement(tag);
  skeleton.className = 'kx-listview-skeleton';
  skeleton.role = 'presentation';
  return skeleton;
}

/** Shows below the rows that more are loading, or that loading failed. */
export class Feedback {
  readonly #element = document.createElement('div');
  #loadingTimer: ReturnType<typeof setTimeout> | undefined;
  #hasMore = false;

  constructor(private readonly host: ListHost) {}

  /** Adds the element to the page. When `ended` aborts, a pending loading state is never shown. */
  attach(ended: AbortSignal): void {
    this.#element.className = 'kx-listview-feedback';
    this.#element.hidden = true;
    this.host.root.append(this.#element);
    ended.addEventListener('abort', () => {
      clearTimeout(this.#loadingTimer);
      this.#element.remove();
    });
  }

  /**
   * Shows skeletons if loading takes long, as many as there is room for. Returns a function that ends the loading
   * state.
   */
  showLoading(): () => void {
    const { list } = this.host;
    clearTimeout(this.#loadingTimer);
    list.ariaBusy = 'true';
    const timer = setTimeout(() => {
      if (list.childElementCount === 0) this.#showSkeletons(this.#countFittingSkeletons());
    }, getDelay());
    this.#loadingTimer = timer;
    return () => {
      clearTimeout(timer);
      if (this.#loadingTimer !== timer) return;
      this.#loadingTimer = undefined;
      list.ariaBusy = null;
      this.showMore(this.#hasMore);
    };
  }

  /** Like `showLoading`, for the list of a group that is being expanded. */
  showLoadingIn(list: HTMLElement): () => void {
    list.parentElement?.querySelector(':scope > .kx-listview-feedback')?.remove();
    const skeletons = Array.from({ length: skeletonCount }, () => makeSkeleton('li'));
    const timer = setTimeout(() => {
      list.append(...skeletons);
      list.hidden = false;
    }, getDelay());
    return () => {
      clearTimeout(timer);
      for (const skeleton of skeletons) skeleton.remove();
    };
  }

  /** Shows or removes skeletons after the last row, where more rows will appear. */
  showMore(hasMore: boolean): void {
    this.#hasMore = hasMore;
    if (this.#loadingTimer !== undefined) return;
    if (hasMore) this.#showSkeletons(skeletonCount);
    else this.#clear();
  }

  showFailure(retry: () => void): void {
    const content = this.#describeFailure(() => {
      this.showMore(this.#hasMore);
      retry();
    });
    this.#show('alert', ...content);
  }

  /** Like `showFailure`, below a group that stays collapsed. */
  showFailureOf({ element }: ListItem, retry: () => void): void {
    const feedback = document.createElement('div');
    feedback.className = 'kx-listview-feedback';
    feedback.role = 'alert';
    feedback.append(...this.#describeFailure(retry));
    // A click on the message must not act on the group.
    feedback.addEventListener('click', (event) => event.stopPropagation());
    element.append(feedback);
  }

  #describeFailure(retry: () => void): readonly HTMLElement[] {
    const message = document.createElement('p');
    message.textContent = this.host.translate('msgFetchFailed');
    const button = document.createElement('button');
    button.type = 'button';
    button.className = 'vkm-button vkm-button-outline';
    button.textContent = this.host.translate('labelRetry');
    button.addEventListener('click', () => {
      // The button is about to be removed.
      if (button === document.activeElement) this.host.list.focus({ preventScroll: true });
      retry();
    });
    return [message, button];
  }

  #countFittingSkeletons(): number {
    this.#showSkeletons(1);
    const { height } = this.#element.firstElementChild?.getBoundingClientRect() ?? {};
    return Math.max(1, Math.floor(this.host.root.clientHeight / Math.max(height ?? 0, minimumRowHeight)));
  }

  #showSkeletons(count: number): void {
    if (this.#element.role === 'status' && this.#element.childElementCount === count) return;
    this.#show('status', ...Array.from({ length: count }, () => makeSkeleton('div')));
    this.#element.ariaLabel = this.host.translate('msgFetchingData');
  }

  #show(role: string, ...content: readonly HTMLElement[]): void {
    this.#element.role = role;
    this.#element.ariaLabel = null;
    this.#element.replaceChildren(...content);
    this.#element.hidden = false;
  }

  #clear(): void {
    this.#element.role = null;
    this.#element.hidden = true;
    this.#element.replaceChildren();
  }
}
