import type { AddressBook, AddressBookPerson } from '../addressBook.ts';
import { perform } from './perform.ts';
import type { Run } from './run.ts';

export class AddressBookControl {
  /** The person that the user picks. If undefined, the user cancels. */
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
