interface TrialKind {
  readonly key: string;
  /** Attributes to write texts into. */
  readonly texts: readonly [string, ...string[]];
  /** The attribute that names an account. */
  readonly account?: string;
  /** Under which names screens open the records: each has a place of its own on the device. */
  readonly names: readonly [string, ...string[]];
}

/** The records that the salesperson works with, by resource. */
const kinds = {
  accounts: {
    key: 'PartyId',
    texts: ['OrganizationName', 'NextStep', 'PhoneNumber', 'URL'],
    names: ['accounts'],
  },
  contacts: {
    key: 'PartyId',
    texts: ['PersonLastName', 'JobTitle', 'MobileNumber'],
    account: 'AccountPartyId',
    names: ['contacts'],
  },
  activities: {
    key: 'ActivityId',
    texts: ['Subject', 'Location'],
    account: 'AccountId',
    names: ['appointments', 'activities'],
  },
} as const satisfies Readonly<Record<string, TrialKind>>;

export type TrialResource = keyof typeof kinds;

export const trialKinds: Readonly<Record<TrialResource, TrialKind>> = kinds;

export const trialResources = Object.keys(kinds) as readonly TrialResource[];

/** The child collections that the salesperson writes into, each with the attribute that says what an item is about. */
export const trialItems = { Note: 'NoteTxt', Attachment: 'FileContents', ActivityContact: 'ContactId' } as const;

export type TrialCollection = keyof typeof trialItems;
