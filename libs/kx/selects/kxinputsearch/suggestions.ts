import { toMilliseconds } from '../../kernel/animation/times.ts';
import { Context } from '../../kernel/busy/context.ts';
import { whenNotPressed } from '../../kernel/dom/press.ts';
import { LatestRequest } from '../../kernel/latestRequest.ts';
import { Logger } from '../../kernel/logger.ts';
import { ThemeUtils } from '../../kernel/theme/themeUtils.ts';
import type { DataProvider, Item } from '../../providers/contract.ts';
import { FilterFactory } from '../../providers/filter/filterFactory.ts';
import { blocksOf, itemsOf } from '../../providers/iteration.ts';

/** Maximum number of suggestions. */
const maxCount = 12;

/** Returns undefined if a newer search has replaced this one. */
async function fetchSuggestions(
  provider: DataProvider,
  text: string,
  isLatest: () => boolean,
): Promise<readonly Item[] | undefined> {
  const filterCriterion = text ? FilterFactory.getFilter({ filterDef: { text } }) : undefined;
  const found: Item[] = [];
  for await (const block of blocksOf(provider, { size: maxCount, filterCriterion })) {
    if (!isLatest()) return undefined;
    found.push(...itemsOf(block));
    if (found.length >= maxCount) break;
  }
  return found.slice(0, maxCount);
}

const delayVariable = '--kx-private-core-global-loading-indicator-delay-duration';

/** Suggestions for the latest text. */
export class Suggestions {
  items: readonly Item[] = [];
  /** While this is true, `items` may still belong to an earlier text. */
  isFetching = false;
  /** True if fetching takes so long that a loading indicator is shown. */
  isLoading = false;
  /** Whether the provider has answered. */
  isFetched = false;
  readonly #latest = new LatestRequest();
  #timer: ReturnType<typeof setTimeout> | undefined;
  #endBusyState: (() => void) | undefined;

  constructor(
    /** Contains the suggestions. They don't change while the user is pressing one of them. */
    private readonly element: HTMLElement,
    private readonly onChange: () => void,
  ) {}

  /**
   * Returns true when the suggestions have arrived, and false if a newer search has replaced this one. With `isUpdate`,
   * users can choose among the current suggestions until then.
   */
  async fetch(root: HTMLElement, provider: DataProvider, text: string, isUpdate = false): Promise<boolean> {
    const isLatest = this.#latest.start();
    this.#startFetching(root, isUpdate);
    if (text && !provider.getCapability('filter')?.textFilter) {
      Logger.error(
        'InputSearch: DataProvider does not support text filter. Filtering results in dropdown may not work correctly.',
      );
    }
    let items = isUpdate ? this.items : [];
    try {
      items = (await fetchSuggestions(provider, text, isLatest)) ?? [];
    } catch (reason) {
      if (isLatest()) Logger.warn('InputSearch: Failed to fetch suggestions: %o', reason);
    }
    await whenNotPressed(this.element);
    if (!isLatest()) return false;
    this.items = items;
    this.isFetched = true;
    this.#endFetching();
    return true;
  }

  /** Whether a fetch is in progress, also one for an update. */
  get isBusy(): boolean {
    return this.#endBusyState !== undefined;
  }

  /** Clears the suggestions, and ignores pending answers. */
  clear(): void {
    this.#latest.invalidate();
    this.items = [];
    this.isFetched = false;
    this.#endFetching();
  }

  #startFetching(root: HTMLElement, isUpdate: boolean): void {
    this.#endBusyState ??= Context.getContext(root)
      .getBusyContext()
      .addBusyState({ description: 'InputSearch: fetching suggestions' });
    if (isUpdate) return;
    this.isFetching = true;
    const [delay = ''] = ThemeUtils.getCachedCSSVarValues([delayVariable]);
    this.#timer ??= setTimeout(() => void this.#showLoading(), toMilliseconds(delay));
  }

  async #showLoading(): Promise<void> {
    await whenNotPressed(this.element);
    if (!this.isFetching) return;
    this.isLoading = true;
    this.onChange();
  }

  #endFetching(): void {
    clearTimeout(this.#timer);
    this.#timer = undefined;
    this.isFetching = false;
    this.isLoading = false;
    this.#endBusyState?.();
    this.#endBusyState = undefined;
  }
}
