/** Places on a card, with the app's names for them. */
type Place =
  | 'primaryItem'
  | 'secondaryItem'
  | 'tertiaryItem'
  | 'tertiarySubItem'
  | 'quaternaryItem'
  | 'footerItem'
  /** Below the other lines of search results and pickers. */
  | 'footer1Item'
  | 'footer2Item'
  | 'phoneItem'
  | 'mobileItem'
  | 'emailItem'
  | 'typeItem'
  | 'addressItem'
  | 'widgetItem';

/** Card of a record in a list: the code of its style, and the attribute in each place. */
export interface Card<Name extends string = string> {
  readonly style: string;
  /** Attribute whose initials are shown if the record has no picture. */
  readonly avatar?: Name;
  readonly places: Readonly<Partial<Record<Place, Name>>>;
  /** Display types by place, if they differ from the attribute's own. */
  readonly shownAs?: Readonly<Partial<Record<Place, string>>>;
}

export const cardStyles = {
  gauge: 'mstyle100',
  avatar: 'mstyle101',
  /** Top of a record's page. */
  head: 'mstyle102',
  /** Facts on a record's page, one below the other. */
  facts: 'mstyle103',
  form: 'mstyle104',
  attachment: 'mstyle105',
  address: 'mstyle108',
  searchResult: 'mstyle109',
  task: 'mstyle110',
  plain: 'mstyle111',
  note: 'mstyle114',
  appointment: 'mstyle119',
  /** Recurrence of an appointment, and the user's response to an invitation. */
  recurrence: 'mstyle122',
  news: 'mstyle124',
  report: 'mstyle132',
  proposal: 'mstyle133',
  suggestion: 'mstyle136',
  /** Link from a record's page to all its activities. */
  activityStream: 'mstyle173',
} as const;
