/*
 * Collects people for the recipient fields of an email in one observable list. The constructor
 * adds those already at hand, namely the user, a source contact and the source's child contacts,
 * and then requests the contacts of its account, which arrive through the store. Additions go
 * through `addRecipient`, so an address occurs once, whatever its case, and a main contact is not
 * replaced by a later entry.
 */
import { observable } from 'kxs/kxobservable';
import { actions, type model, state } from 'vkcore';
import { getRouteDefForRelatedEntity } from '../../navigation/routeDefHelper.ts';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import { isEmpty, itemsOf, type Values } from '../../templates/record.ts';
import { findInheritedValues } from '../interactionEdit/startValues.ts';
import { addRecipient, type Recipient } from './recipients.ts';

/**
 * Maps each property of a recipient to the field that holds it in a child item. For example,
 * `PartyId` comes from `ContactId` in an activity, but from `PERPartyId` in an opportunity.
 */
type ContactFields = Readonly<Record<'EmailAddress' | 'PartyId' | 'PartyNumber' | 'PartyName' | 'Primary', string>>;

/** Child collections that contain people and their email addresses, by the type of their record. */
const contactCollections: Readonly<Record<string, readonly [child: string, fields: ContactFields]>> = {
  activities: [
    'ActivityContact',
    {
      EmailAddress: 'ContactEmail',
      PartyId: 'ContactId',
      PartyNumber: 'ContactNumber',
      PartyName: 'ContactName',
      Primary: 'PrimaryContactFlag',
    },
  ],
  opportunities: [
    'OpportunityContact',
    {
      EmailAddress: 'EmailAddress',
      PartyId: 'PERPartyId',
      PartyNumber: 'PartyNumber',
      PartyName: 'PartyName',
      Primary: 'PrimaryFlag',
    },
  ],
};

/**
 * Callers must rule out an empty address first, since `String` would turn a missing one into the
 * text "undefined".
 */
const toContact = (contact: Values, Primary: boolean): Recipient => ({
  EmailAddress: String(contact.EmailAddress),
  PartyId: contact.PartyId,
  PartyNumber: contact.PartyNumber,
  PartyName: contact.ContactName,
  Primary,
});

/**
 * People who are likely to have sent or received an email: the user, the contacts of the record that it is logged for,
 * and the contacts of that record's account. The list grows as answers arrive.
 */
export class LikelyRecipients {
  readonly recipients = observable<readonly Recipient[]>([]);
  /**
   * Accounts whose contacts were already requested. Keys are kept as strings, so 5 and "5" count
   * as the same account.
   */
  readonly #accounts = new Set<string>();

  constructor(
    private readonly visit: ScreenVisit,
    source: model.Row | undefined,
  ) {
    this.#followUser();
    if (!source) return;
    const [resource, values] = [source._getResourceName(), source.currentValues];
    if (resource === 'contacts' && !isEmpty(values.EmailAddress)) this.#add(toContact(values, false));
    this.#addChildren(resource, values);
    // The source's main address serves to mark the main contact among the account's contacts once
    // they arrive.
    this.addContactsOf(findInheritedValues(resource, values).AccountPartyId, values.PrimaryContactEmail);
  }

  #add(recipient: Recipient): void {
    this.recipients.value = addRecipient(this.recipients.peek(), recipient);
  }

  /**
   * Adds the user now if the store has them, and follows the store in case they load later. Should
   * both deliver the user, the later entry replaces the earlier one.
   */
  #followUser(): void {
    this.visit.follow(
      ({ detail }) => detail.userdetails?.data?.rows[0],
      (user) => this.#addUser(user),
    );
    this.#addUser(state.store.getState().detail.userdetails?.data?.rows[0]);
  }

  #addUser(user: model.Row | undefined): void {
    const { EmailAddress, PartyNumber, PartyId, PartyName } = user?.currentValues ?? {};
    if (typeof EmailAddress !== 'string' || !EmailAddress) return;
    const RecipientPartyTypeCd = 'CRV_WQP_RESOURCE';
    this.#add({ EmailAddress, PartyNumber, PartyId, PartyName, RecipientPartyTypeCd, Primary: false });
  }

  /**
   * Types without an entry in `contactCollections` yield no fields, so nothing is added for them.
   * Items without an address are skipped.
   */
  #addChildren(resource: string, values: Values): void {
    const [child, fields] = contactCollections[resource] ?? [];
    if (!fields) return;
    for (const item of itemsOf(values, child)) {
      const address = item[fields.EmailAddress];
      if (typeof address !== 'string' || !address) continue;
      this.#add({
        EmailAddress: address,
        PartyNumber: item[fields.PartyNumber],
        PartyId: item[fields.PartyId],
        PartyName: item[fields.PartyName],
        RecipientPartyTypeCd: 'CRV_WQP_BUSINESS_CONTACT',
        Primary: item[fields.Primary] === true,
      });
    }
  }

  /**
   * Requests an account's contacts once per instance; empty and repeated accounts are ignored.
   * Without a main address, none of the contacts is marked as the main one.
   */
  addContactsOf(account: unknown, mainAddress?: unknown): void {
    if (isEmpty(account) || this.#accounts.has(String(account))) return;
    this.#accounts.add(String(account));
    const { visit } = this;
    const key = `${visit.stateId}-contacts-${account}`;
    // Follows the store before the request is dispatched, so that the answer can't be missed.
    // Until it arrives, the rows are undefined and count as an empty list.
    visit.follow(
      ({ detail }) => detail[visit.stateId]?.related?.[key]?.data?.rows,
      (rows = []) => {
        for (const { currentValues } of rows) {
          if (isEmpty(currentValues.EmailAddress)) continue;
          this.#add(toContact(currentValues, currentValues.EmailAddress === mainAddress));
        }
      },
    );
    const request = getRouteDefForRelatedEntity(
      'contacts',
      'accounts',
      { AccountPartyId: 'PartyId' },
      { PartyId: account },
    );
    void state.store.dispatch(actions.fetchRelatedObjects(visit.stateId, key, request));
  }
}
