/*
 * Puts a status element on the page and fills it with a translated sentence about the number of
 * matches once there is data.
 */
import type { ListData } from '../collection/listView/listData.ts';
import { useTranslationBundle } from '../hooks/environment.ts';
import { componentTextsId } from '../translationBundle/index.ts';

/** Tells users of a screen reader how much was found, as others see. */
export function MatchCount({ data }: { readonly data: ListData | null | undefined }) {
  return (
    <span class="kx-select-multiple-matches" role="status">
      {data && <Text {...data} />}
    </span>
  );
}

function Text({ totalSize, sizePrecision }: ListData) {
  const texts = useTranslationBundle(componentTextsId);
  const size = { TOTAL_SIZE: String(totalSize) };
  // Checked before the exact counts, since 0 or 1 is merely a lower bound here: 1 with 'atLeast'
  // gets the "or more" text.
  if (sizePrecision === 'atLeast') return <>{texts.select_sizeOrMoreMatchesFound(size)}</>;
  if (totalSize === 0) return <>{texts.select_noMatchesFound()}</>;
  return <>{totalSize === 1 ? texts.select_oneMatchFound() : texts.select_sizeMatchesFound(size)}</>;
}
