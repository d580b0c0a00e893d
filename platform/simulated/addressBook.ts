import type { AddressBook, AddressBookPerson } from '../addressBook.ts';
import { perform } from './perform.ts';
import type { Run } from './run.ts';

export class AddressBookControl {
  /** Whom the user picks. They cancel when there is nobody. */
  picked: AddressBookPerson | undefined;
}

export class SimulatedAddressBook implements AddressBook {
  constructor(
    private readonly control: AddressBookControl,
    private readonly run: Run,
  ) {}

  pick(): Promise<AddressBookPerson | undefined> {
    return perform(this.run, () => this.control.picked);
  }
}
