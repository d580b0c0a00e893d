import { say } from '../../i18n/activityStream.ts';
import type { IconName } from '../../icons/names.ts';
import type { FeedQuery } from '../../kestrix-composites/kx-vkm/activity-stream/feed/activityFeed.ts';

/** A suggestion of the search. A chosen suggestion becomes a chip above the stream. */
export interface FilterOption {
  readonly id: string;
  /** The searched text, or the id of the type. */
  readonly value: string;
  readonly badgeLabel: string;
  readonly label: string;
  readonly icon: IconName;
  /** Types of activities that pass this filter. */
  readonly entities?: readonly string[];
  readonly filter?: { readonly filterCriteria: string; readonly filterValue: string };
}

const allCommunications = 'f_allComunications';
const searchText = 'f_searchText';

const emails = (): FilterOption => ({
  id: 'f_emailCommunications',
  value: 'f_emailCommunications',
  badgeLabel: say('activityStream.emailFilterHeader'),
  label: say('activityStream.emailFilterLabel'),
  icon: 'email',
  entities: ['ConversationMessage'],
});

const calls = (): FilterOption => ({
  id: 'f_phoneCommunications',
  value: 'f_phoneCommunications',
  badgeLabel: say('activityStream.phoneFilterHeader'),
  label: say('activityStream.phoneFilterLabel'),
  icon: 'phone',
  entities: ['Interaction'],
  filter: { filterCriteria: 'ChannelTypeCd', filterValue: 'CRV_WQP_PHONE' },
});

function allCommunicationsOption(): FilterOption {
  const label = say('activityStream.allFilterLabel');
  return { id: allCommunications, value: allCommunications, badgeLabel: label, label, icon: 'forum' };
}

/** Returns suggestions for the typed text: the types whose names contain it, and the text itself. */
export function suggest(typed: string): readonly FilterOption[] {
  const text = typed.trim();
  const kinds = [allCommunicationsOption(), emails(), calls()];
  if (text === '') return kinds;
  const label = `${say('activityStream.activityStreamFilterText')} ${text}`;
  const id = `${searchText}_${text.toLocaleLowerCase()}`;
  return [
    ...kinds.filter((kind) => kind.label.toLocaleLowerCase().includes(text.toLocaleLowerCase())),
    { id, value: text, badgeLabel: `‘${text}’`, label, icon: 'search' },
  ];
}

/** Returns the chips after a choice. "Emails and calls" adds two chips, so that the user can remove one of them. */
export function choose(chips: readonly FilterOption[], option: FilterOption): readonly FilterOption[] {
  const added = option.id === allCommunications ? [emails(), calls()] : [option];
  if (added.length === 1 && chips.some(({ id }) => id === option.id)) return chips;
  return [...chips.filter((chip) => !added.some(({ id }) => id === chip.id)), ...added];
}

/** Converts the chips to a query for the feeds. */
export function toQuery(chips: readonly FilterOption[]): Omit<FeedQuery, 'limit'> {
  if (chips.length === 0) return {};
  const keyword = chips.filter(({ entities }) => !entities).map(({ value }) => encodeURIComponent(value));
  const entityLookUpList = chips.flatMap(({ entities }) => entities ?? []);
  const conditions = chips.flatMap(({ filter }) => (filter ? [[filter.filterCriteria, filter.filterValue]] : []));
  return {
    ...(keyword.length > 0 && { keyword }),
    activityStreamQuery: {
      ...(entityLookUpList.length > 0 && { entityLookUpList }),
      ...(conditions.length > 0 && { entitySubFilter: Object.fromEntries(conditions) }),
    },
  };
}
