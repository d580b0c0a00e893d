interface TrialKind {
  readonly key: string;
  /** Attributes that the trial writes texts to. */
  readonly texts: readonly [string, ...string[]];
  /** The attribute that refers to an account. */
  readonly account?: string;
  /** Types under which screens open the records. The device stores a separate copy for each. */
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

/** Child collections that the salesperson changes, with the attribute that contains an item's value. */
export const trialItems = { Note: 'NoteTxt', Attachment: 'FileContents', ActivityContact: 'ContactId' } as const;

export type TrialCollection = keyof typeof trialItems;
