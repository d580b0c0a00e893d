interface Entry {
  /** Such as "mobile", "work" or "home". */
  readonly type?: string | undefined;
  readonly value: string;
}

/** A person in the device's address book, with the details that it knows. */
export interface AddressBookPerson {
  readonly givenName?: string | undefined;
  readonly familyName?: string | undefined;
  /** Full name. Some address books don't split it into parts. */
  readonly displayName?: string | undefined;
  readonly organization?: string | undefined;
  readonly jobTitle?: string | undefined;
  readonly phoneNumbers?: readonly Entry[] | undefined;
  readonly emails?: readonly Entry[] | undefined;
}

export interface AddressBook {
  /** Lets the user pick a person. Undefined if they cancel. Rejects if the device refuses. */
  pick(): Promise<AddressBookPerson | undefined>;
}
