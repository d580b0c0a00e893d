/*
 * Picks a tip to go with an assistant answer and limits how often it appears. `setTipFlag` gets a
 * candidate from `findTip`, compares it with the stored views, and only then sets `result.showTip`
 * and stores the new view. `stopTip` ends a tip by storing the maximum count, which `setTipFlag`
 * takes as used up. Both write to one object in the local store, with an entry per tip name, so
 * they copy the other entries when they write.
 */
import type { Json } from 'platform';
import { Constants } from '../../constants/index.ts';
import { isObject } from '../../runtime/isObject.ts';
import { WebStoreFactory } from '../../webstore/webStoreFactory.ts';
import type { BotQueryResult } from '../contract/botQueryResult.ts';
import { BotLimits, BotUserActionType } from '../contract/vocabulary.ts';

const DAY = 24 * 60 * 60 * 1000;

interface ShownTip {
  readonly count: number;
  /** When the tip was last shown, in UTC. */
  readonly last: string;
}

const store = () => WebStoreFactory.getLocalStore();

function readShownTips(): Record<string, Json> {
  const stored = store().get(Constants.BOT_TIPS_KEY);
  return isObject(stored) ? (stored as Record<string, Json>) : {};
}

const isShownTip = (value: unknown): value is ShownTip => isObject(value) && typeof value.count === 'number';

/**
 * Without a close date, `date` is NaN, so both comparisons are false. For a close date of the 20th
 * at midnight, the result is true between the 13th and the 20th.
 */
function isNearClose(closeDate: unknown, now: number): boolean {
  const date = Date.parse(String(closeDate ?? ''));
  return now > date - 7 * DAY && now < date;
}

function findTip(result: BotQueryResult, createdType: string | undefined, now: number): string | undefined {
  if (createdType) {
    const isFile = createdType === 'attachments' || result.child?.toLowerCase().startsWith('attachment');
    return isFile ? 'attachAnother' : 'attachments';
  }
  const rows = result.getRows()?.rows ?? [];
  const action = result.userAction?.type;
  if (rows.length === 1 && (!action || action === BotUserActionType.SEARCH_ALL_RESULTS)) {
    const { resource } = result;
    if (resource === 'appointments' || resource === 'accounts') return resource;
    if (resource === 'opportunities' && isNearClose(rows[0]?.get('EffectiveDate'), now)) return resource;
    // Also reached by an opportunity that doesn't close within a week.
    return 'help';
  }
  const hasSuggestions = (result.getSuggestionRows()?.rows.length ?? 0) > 0;
  const isList = rows.length > 1 || (hasSuggestions && (!action || action === BotUserActionType.PICK_ONE));
  return isList ? 'help' : undefined;
}

/** Call this when the user no longer wants to see a tip. */
export function stopTip(tip: string): void {
  const last = new Date().toISOString();
  store().set(Constants.BOT_TIPS_KEY, { ...readShownTips(), [tip]: { count: BotLimits.MAX_TIP_VIEWS, last } });
}

/** Adds a tip to an answer. Each tip is shown at most once a day, and only a few times in total. */
export function setTipFlag(result: BotQueryResult, createdType?: string, now = Date.now()): void {
  const tip = findTip(result, createdType, now);
  if (!tip) return;
  const shownTips = readShownTips();
  const earlierViews = shownTips[tip];
  const { count, last } = isShownTip(earlierViews) ? earlierViews : { count: 0, last: '' };
  // Compares local calendar days, not 24 hours: a tip shown at 23:50 can return at 00:10.
  const isToday = last !== '' && new Date(last).toDateString() === new Date(now).toDateString();
  if (count >= BotLimits.MAX_TIP_VIEWS || isToday) return;
  result.showTip = tip;
  store().set(Constants.BOT_TIPS_KEY, { ...shownTips, [tip]: { count: count + 1, last: new Date(now).toISOString() } });
}
