/** The places of a card, as the app names them. */
type Place =
  | 'primaryItem'
  | 'secondaryItem'
  | 'tertiaryItem'
  | 'tertiarySubItem'
  | 'quaternaryItem'
  | 'footerItem'
  | 'phoneItem'
  | 'mobileItem'
  | 'emailItem'
  | 'typeItem'
  | 'addressItem'
  | 'widgetItem';

/** How one record looks among others: the style's code, and the attribute in each place. */
export interface Card<Name extends string = string> {
  readonly style: string;
  /** The name whose initials stand for the record while it has no picture. */
  readonly avatar?: Name;
  readonly places: Readonly<Partial<Record<Place, Name>>>;
  /** The display type in a place, where it is not that of the attribute. */
  readonly shownAs?: Readonly<Partial<Record<Place, string>>>;
}

export const cardStyles = {
  gauge: 'mstyle100',
  avatar: 'mstyle101',
  /** The head of a record's own page. */
  head: 'mstyle102',
  /** The facts on a record's own page, one below the other. */
  facts: 'mstyle103',
  form: 'mstyle104',
  attachment: 'mstyle105',
  address: 'mstyle108',
  found: 'mstyle109',
  task: 'mstyle110',
  plain: 'mstyle111',
  note: 'mstyle114',
  appointment: 'mstyle119',
  /** How an appointment recurs, and what the user says to an invitation. */
  recurrence: 'mstyle122',
  news: 'mstyle124',
  report: 'mstyle132',
  proposal: 'mstyle133',
  suggestion: 'mstyle136',
  /** What leads from a record's own page to all that happened with it. */
  activityStream: 'mstyle173',
} as const;
