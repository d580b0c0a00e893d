import { observable } from 'kxs/kxobservable';
import { type model, util } from 'vkcore';
import { getRouteDefForPrimaryKey } from '../../navigation/routeDefHelper.ts';
import { applyMark } from '../../records/form/markedItems.ts';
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

/** If the removed copy was the contact's main address, the previous one takes its place again. */
function restoreMainAddress(row: model.Row): void {
  const addresses = itemsOf(row.currentValues, 'Address');
  if (addresses.some(({ PrimaryFlag }) => PrimaryFlag)) return;
  const previous = itemsOf(row.getSnapshot(), 'Address').find(({ PrimaryFlag }) => PrimaryFlag);
  const index = addresses.findIndex(({ AddressId }) => util.isSameKey(AddressId, previous?.AddressId));
  const address = row.getChildRow('Address', Math.max(0, index));
  if (address) address.PrimaryFlag = true;
}

/**
 * Copy of an account's address among those of the contact. After the user has cleared the account, the key is empty, and
 * the contact no longer has the copy.
 */
export interface AddressCopy {
  readonly accountKey: unknown;
  readonly address: Values;
}

/** Lets users copy the account's address to a contact, and remove the copy again. The company's scripts do both. */
export class AccountAddress {
  readonly isOffered = observable(false);
  readonly isCopied = observable(false);
  /** Set this when the user returns to the form. */
  copy: AddressCopy | undefined;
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
      const isReplaced = this.#removeOldCopy(form, key);
      if (isEmpty(key)) return;
      const account = await this.#readAccount(visit, key);
      if (visit.isOver || key !== this.#accountKey) return;
      this.#setAddress(account && findMainAddress(account.currentValues));
      if (isReplaced && this.isOffered.peek()) await this.#change(true);
    }
    this.#updateIsCopied();
  }

  /** The checkbox also sends this event when the app itself ticks it. Then there's nothing to copy or remove. */
  readonly choose = ({ detail: shouldCopy }: CustomEvent<boolean>): void => {
    if (shouldCopy !== this.isCopied.peek()) void this.#change(shouldCopy);
  };

  /**
   * Removes the copy if the user has chosen another account, or none. Returns whether the next account's address has to
   * replace it.
   */
  #removeOldCopy(form: RecordForm, accountKey: unknown): boolean {
    const { copy } = this;
    if (!copy || util.isSameKey(copy.accountKey, accountKey)) return false;
    const isRemoved = isEmpty(copy.accountKey);
    const index = isRemoved
      ? -1
      : itemsOf(form.row.currentValues, 'Address').findIndex((each) => isSameAddress(each, copy.address));
    const isReplaced = isRemoved || index >= 0;
    this.copy = isReplaced && isEmpty(accountKey) ? { ...copy, accountKey } : undefined;
    if (index >= 0) {
      form.row.removeChildRow('Address', index);
      restoreMainAddress(form.row);
      form.refresh();
    }
    return isReplaced;
  }

  async #change(shouldCopy: boolean): Promise<void> {
    const form = this.#form;
    if (!form) return;
    this.isCopied.value = shouldCopy;
    this.copy = shouldCopy && this.#address ? { accountKey: this.#accountKey, address: this.#address } : undefined;
    form.edits.begin(form.row);
    await form.runPageScripts(shouldCopy ? 'copyAccountAddress' : 'removeCopiedAccountAddress');
    this.#updateIsCopied();
    if (shouldCopy) applyMark('contacts', form.row, 'Address', this.#findCopy());
    else restoreMainAddress(form.row);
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
    // A copy that was saved earlier follows the account as well.
    if (this.isCopied.peek() && this.#address) this.copy = { accountKey: this.#accountKey, address: this.#address };
  }

  /** Returns the position of the account's address among those of the contact, or -1. */
  #findCopy(): number {
    const address = this.#address;
    const contactAddresses = itemsOf(this.#form?.row.currentValues, 'Address');
    return address ? contactAddresses.findIndex((each) => isSameAddress(each, address)) : -1;
  }
}
