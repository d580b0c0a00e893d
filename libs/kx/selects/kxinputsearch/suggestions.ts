import { toMilliseconds } from '../../kernel/animation/times.ts';
import { Context } from '../../kernel/busy/context.ts';
import { LatestAnswer } from '../../kernel/latestAnswer.ts';
import { Logger } from '../../kernel/logger.ts';
import { ThemeUtils } from '../../kernel/theme/themeUtils.ts';
import type { DataProvider, Item } from '../../providers/contract.ts';
import { FilterFactory } from '../../providers/filter/filterFactory.ts';
import { blocksOf, itemsOf } from '../../providers/iteration.ts';

/** More of them nobody reads. */
const highestCount = 12;

/** Undefined as soon as nobody wants the answer any more. */
async function fetchSuggestions(
  provider: DataProvider,
  text: string,
  isWanted: () => boolean,
): Promise<readonly Item[] | undefined> {
  const filterCriterion = text ? FilterFactory.getFilter({ filterDef: { text } }) : undefined;
  const found: Item[] = [];
  for await (const block of blocksOf(provider, { size: highestCount, filterCriterion })) {
    if (!isWanted()) return undefined;
    found.push(...itemsOf(block));
    if (found.length >= highestCount) break;
  }
  return found.slice(0, highestCount);
}

const delayVariable = '--kx-private-core-global-loading-indicator-delay-duration';

/** The rows that match the text asked for last. */
export class Suggestions {
  items: readonly Item[] = [];
  /** These may still be those of an earlier text. */
  isFetching = false;
  /** It takes so long that the user has to be told. */
  isLoading = false;
  /** Whether the provider has answered. */
  isFetched = false;
  readonly #latest = new LatestAnswer();
  #timer: ReturnType<typeof setTimeout> | undefined;
  #release: (() => void) | undefined;

  constructor(private readonly follow: () => void) {}

  /** Returns whether the rows have come; not so when there is a later question. */
  async fetch(root: HTMLElement, provider: DataProvider, text: string): Promise<boolean> {
    const isLatest = this.#latest.ask();
    this.#begin(root);
    if (text && !provider.getCapability('filter')?.textFilter) {
      Logger.error(
        'InputSearch: DataProvider does not support text filter. Filtering results in dropdown may not work correctly.',
      );
    }
    let items: readonly Item[] = [];
    try {
      items = (await fetchSuggestions(provider, text, isLatest)) ?? [];
    } catch (reason) {
      if (isLatest()) Logger.warn('InputSearch: the suggestions could not be fetched: %o', reason);
    }
    if (!isLatest()) return false;
    this.items = items;
    this.isFetched = true;
    this.#end();
    return true;
  }

  /** Nobody wants them any more. */
  forget(): void {
    this.#latest.forget();
    this.items = [];
    this.isFetched = false;
    this.#end();
  }

  #begin(root: HTMLElement): void {
    this.isFetching = true;
    this.#release ??= Context.getContext(root)
      .getBusyContext()
      .addBusyState({ description: 'InputSearch: fetching suggestions' });
    const [delay = ''] = ThemeUtils.getCachedCSSVarValues([delayVariable]);
    this.#timer ??= setTimeout(() => {
      this.isLoading = true;
      this.follow();
    }, toMilliseconds(delay));
  }

  #end(): void {
    clearTimeout(this.#timer);
    this.#timer = undefined;
    this.isFetching = false;
    this.isLoading = false;
    this.#release?.();
    this.#release = undefined;
  }
}
