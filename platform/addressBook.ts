interface Entry {
  /** Such as "mobile", "work" or "home". */
  readonly type?: string | undefined;
  readonly value: string;
}

/** Somebody in the device's address book, as far as that knows them. */
export interface AddressBookPerson {
  readonly givenName?: string | undefined;
  readonly familyName?: string | undefined;
  /** Some address books know no parts of a name. */
  readonly displayName?: string | undefined;
  readonly organization?: string | undefined;
  readonly jobTitle?: string | undefined;
  readonly phoneNumbers?: readonly Entry[] | undefined;
  readonly emails?: readonly Entry[] | undefined;
}

export interface AddressBook {
  /** Lets the user pick somebody. Undefined when they pick nobody, rejects when the device refuses. */
  pick(): Promise<AddressBookPerson | undefined>;
}
