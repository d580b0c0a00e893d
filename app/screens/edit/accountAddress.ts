import { observable } from 'kxs/kxobservable';
import type { model } from 'vkcore';
import { getRouteDefForPrimaryKey } from '../../navigation/routeDefHelper.ts';
import { unmarkOthers } from '../../records/form/markedItems.ts';
import type { RecordForm } from '../../records/form/recordForm.ts';
import { readRecord } from '../../records/readRecord.ts';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import { isEmpty, itemsOf, type Values } from '../../templates/record.ts';

const addressFields = ['Address1', 'Address2', 'City', 'State', 'PostalCode', 'Country'];

/** Returns the main address of an account. */
export const findMainAddress = (account: Values): Values | undefined =>
  itemsOf(account, 'Address').find(({ PrimaryFlag }) => PrimaryFlag) ?? itemsOf(account, 'PrimaryAddress')[0];

export const isSameAddress = (one: Values, other: Values): boolean =>
  addressFields.every((field) => (one[field] ?? '') === (other[field] ?? ''));

/** Lets users copy the account's address to a contact, and remove the copy again. The company's scripts do both. */
export class AccountAddress {
  readonly isOffered = observable(false);
  readonly isCopied = observable(false);
  #form: RecordForm | undefined;
  #accountKey: unknown;
  #address: Values | undefined;

  /** Call this when the contact's account or addresses may have changed. */
  async update(visit: ScreenVisit, form: RecordForm): Promise<void> {
    if (form.options.request.objectName !== 'contacts' || form.options.childName) return;
    this.#form = form;
    const key = form.row.get('AccountPartyId');
    if (key !== this.#accountKey) {
      this.#accountKey = key;
      this.#setAddress(undefined);
      if (isEmpty(key)) return;
      const account = await this.#readAccount(visit, key);
      if (visit.isOver || key !== this.#accountKey) return;
      this.#setAddress(account && findMainAddress(account.currentValues));
    }
    this.#updateIsCopied();
  }

  /** The checkbox also sends this event when the app itself ticks it. Then there's nothing to copy or remove. */
  readonly choose = ({ detail: shouldCopy }: CustomEvent<boolean>): void => {
    if (shouldCopy !== this.isCopied.peek()) void this.#change(shouldCopy);
  };

  async #change(shouldCopy: boolean): Promise<void> {
    const form = this.#form;
    if (!form) return;
    this.isCopied.value = shouldCopy;
    form.edits.begin(form.row);
    await form.runPageScripts(shouldCopy ? 'copyAccountAddress' : 'removeCopiedAccountAddress');
    this.#updateIsCopied();
    const copy = shouldCopy ? this.#findCopy() : -1;
    if (copy < 0) return;
    unmarkOthers(form.row, 'Address', copy);
    form.refresh();
  }

  #readAccount(visit: ScreenVisit, key: unknown): Promise<model.Row | undefined> {
    const request = getRouteDefForPrimaryKey('accounts', key, 'detail');
    return readRecord(visit, request, `${visit.stateId}-getAccountRow`);
  }

  #setAddress(address: Values | undefined): void {
    this.#address = address;
    this.isOffered.value = address !== undefined;
  }

  #updateIsCopied(): void {
    this.isCopied.value = this.#findCopy() >= 0;
  }

  /** Returns the position of the account's address among those of the contact, or -1. */
  #findCopy(): number {
    const address = this.#address;
    const contactAddresses = itemsOf(this.#form?.row.currentValues, 'Address');
    return address ? contactAddresses.findIndex((each) => isSameAddress(each, address)) : -1;
  }
}
