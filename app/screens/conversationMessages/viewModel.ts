import { actions, type model, state, util } from 'vkcore';
import { say } from '../../i18n/layouts.ts';
import { getCurrentRow } from '../../navigation/actionHandler.ts';
import { getRouteDefForPrimaryKey, getRouteDefForSelectorNavigation } from '../../navigation/routeDefHelper.ts';
import { getRowStack } from '../../navigation/rowStack.ts';
import { ptqProcessedSubscription, rememberMessage } from '../../records/conversationUtils.ts';
import type { RecordForm } from '../../records/form/recordForm.ts';
import { commitForm } from '../../records/form/saveForm.ts';
import type { ValidationOptions } from '../../records/form/validateField.ts';
import { readRecord } from '../../records/readRecord.ts';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import type { ContextParams } from '../../shell/navigationParameters.ts';
import { isEmpty, type Values } from '../../templates/record.ts';
import { replaceItems } from '../../templates/templateItem.ts';
import { EMAIL_RECIPIENT_FIELDS } from '../../vocabulary/constants.ts';
import { Constants } from '../../vocabulary/index.ts';
import type { Subject } from '../edit/subject.ts';
import EditViewModel from '../edit/viewModel.ts';
import { findInheritedValues } from '../interactionEdit/startValues.ts';
import { LikelyRecipients } from './likelyRecipients.ts';
import { toEditableText, toStoredMarkup } from './messageBody.ts';
import { findMainAddress, type Recipient, readRecipients, writeRecipients } from './recipients.ts';

/**
 * Fields for the number of the record that an email is about: in the message, and in the record itself. Conversations
 * use these numbers to refer to records.
 */
const numberFields: Readonly<Record<string, readonly [messageField: string, recordField: string]>> = {
  accounts: ['AccountNumber', 'PartyNumber'],
  opportunities: ['OpportunityNumber', 'OptyNumber'],
  leads: ['LeadNumber', 'LeadNumber'],
};

/** Returns the initial values of a new email: the record that it is about, and the contact that it was logged from. */
function findMessageValues(
  source: model.Row | undefined,
  { childContextEmail, childObject, relatedObject }: ContextParams = {},
  now = new Date(),
): Values {
  const resource = source?._getResourceName();
  const record = source?.currentValues ?? {};
  const [messageField, recordField] = numberFields[resource ?? ''] ?? [];
  // If the user chose one of the record's contacts, the email wasn't sent to its main contact.
  const isForContact = childObject !== undefined || relatedObject?.name === 'contacts';
  const address = childContextEmail || (isForContact ? undefined : findMainAddress(resource, record));
  return {
    SentDate: now.toISOString(),
    ...findInheritedValues(resource, record),
    ...(messageField && recordField && !isEmpty(record[recordField]) && { [messageField]: record[recordField] }),
    ...(!isEmpty(address) && { To: [address], ProposedTo: [address] }),
  };
}

/** Fields with the keys of the records that an email can be about, by the type of the record. */
const topicKeys = { opportunities: 'OpportunityId', leads: 'LeadId', accounts: 'AccountPartyId' } as const;
const topicNames = ['AccountPartyUniqueName', 'OpportunityName', 'LeadName'];

/** Returns the email address of a record's main contact. */
async function findMainContactAddress(visit: ScreenVisit, type: string, key: unknown): Promise<unknown> {
  const read = (resource: string, id: unknown) =>
    readRecord(visit, getRouteDefForPrimaryKey(resource, id, 'detail'), `${visit.stateId}-${resource}-${id}`);
  const record = await read(type, key);
  const address = findMainAddress(type, record?.currentValues ?? {});
  const contact = record?.get('PrimaryContactId');
  return isEmpty(address) && !isEmpty(contact) ? (await read('contacts', contact))?.get('EmailAddress') : address;
}

const [directionField, senderField] = ['MessageTypeCd', 'SenderPartyName'] as const;

/** Hidden once the server has the email, since users can't change which records it is about. */
const fixedFields = ['AccountPartyUniqueName', 'LeadName', 'OpportunityName'];

/**
 * Logs an email that the user has exchanged with customers, or edits a logged one. The email itself is sent by the mail
 * app.
 */
export default class ConversationMessagesViewModel extends EditViewModel {
  #recipients: LikelyRecipients | undefined;

  protected override get hiddenFields(): readonly string[] {
    return this.#isNew || util.Utility.isLocalPrimaryKey(this.routerState.contextParams?.messageNumber)
      ? []
      : fixedFields;
  }

  protected override get validationOptions(): ValidationOptions {
    return { isCaseSensitive: true };
  }

  /** "New email" would sound as if the app sent it. */
  protected override getTitle(verb: 'new' | 'edit', label: string): string {
    return verb === 'new' ? say('actions.logEmail') : super.getTitle(verb, label);
  }

  get #isNew(): boolean {
    return this.routerState.type === Constants.ROUTER_STATE_CREATE;
  }

  protected override async findSubject(visit: ScreenVisit): Promise<Subject | undefined> {
    const row = await (this.#isNew ? this.#create(visit) : this.#read(visit));
    return row && { row, childIndex: -1 };
  }

  /** Suggests the same people in all three recipient fields, and makes them available to scripts. */
  protected override prepareForm(form: RecordForm, visit: ScreenVisit): void {
    const likelyRecipients = new LikelyRecipients(visit, getCurrentRow());
    this.#recipients = likelyRecipients;
    const suggest = () => {
      const people = likelyRecipients.recipients.peek();
      const userEmail = people.find(
        ({ RecipientPartyTypeCd }) => RecipientPartyTypeCd === 'CRV_WQP_RESOURCE',
      )?.EmailAddress;
      Object.assign(this.routerState, { detailsOfContacts: people, userEmail });
      for (const name of EMAIL_RECIPIENT_FIELDS) {
        const list = form.findField(name)?.lovData;
        if (list)
          replaceItems(
            list,
            people.map(({ EmailAddress }) => EmailAddress),
          );
      }
      this.#fillInMainContact(form, people);
    };
    visit.onEnd(likelyRecipients.recipients.subscribe(suggest), form.sections.subscribe(suggest));
    suggest();
    if (!this.#isNew) return;
    const updateDirection = () => this.#updateDirection(form);
    visit.onEnd(form.findField(directionField)?.value.subscribe(updateDirection) ?? (() => {}));
    const updateRecipient = () => void this.#updateRecipient(form, visit);
    for (const name of topicNames) visit.onEnd(form.findField(name)?.value.subscribe(updateRecipient) ?? (() => {}));
    updateRecipient();
  }

  /** Whether the email was opened for a contact who may not be the main contact of its record. */
  get #isForOther(): boolean {
    const { childObject, relatedObject } = this.routerState.contextParams ?? {};
    return childObject !== undefined || relatedObject !== undefined;
  }

  /** Returns the type and the key of the record whose contact the form proposes as the recipient. */
  #findTopic({ currentValues }: model.Row): readonly [type: string, key: unknown] {
    const resource = this.#isForOther ? undefined : getCurrentRow()?._getResourceName();
    const isTopic = ([type, key]: readonly unknown[]) => type === resource && !isEmpty(currentValues[String(key)]);
    const [type, key] = Object.entries(topicKeys).find(isTopic) ?? ['accounts', topicKeys.accounts];
    return [type, currentValues[key]];
  }

  /** Replaces the proposed recipient when the user corrects the record that the email is about. */
  async #updateRecipient(form: RecordForm, visit: ScreenVisit): Promise<void> {
    const { row } = form;
    const [type, key] = this.#findTopic(row);
    if (isEmpty(key)) return;
    const topic = `${type} ${key}`;
    row.currentValues.RecipientTopic ??= topic;
    const canPropose = () =>
      row.get('RecipientTopic') !== topic && String(row.get('To') ?? '') === String(row.get('ProposedTo') ?? '');
    this.#recipients?.addContactsOf(row.get('AccountPartyId'));
    if (!canPropose()) return;
    const address = await findMainContactAddress(visit, type, key);
    if (visit.isOver || !canPropose() || !util.isSameKey(this.#findTopic(row)[1], key)) return;
    row.currentValues.RecipientTopic = topic;
    this.#propose(form, address);
  }

  /** Proposes the customer as the recipient of an email, or as the sender of an inbound one. */
  #propose(form: RecordForm, address: unknown): void {
    const { row } = form;
    const people = this.#recipients?.recipients.peek() ?? [];
    const isInbound = row.get(directionField) === 'CRV_WQP_INBOUND';
    const recipient = isInbound
      ? people.find(({ RecipientPartyTypeCd }) => RecipientPartyTypeCd === 'CRV_WQP_RESOURCE')?.EmailAddress
      : address;
    const To = isEmpty(recipient) ? null : [recipient];
    const Sender = people.find(({ EmailAddress }) => EmailAddress === address)?.PartyName ?? address;
    const hasTypedSender = String(row.get(senderField) ?? '') !== String(row.get('ProposedSender') ?? '');
    Object.assign(row.currentValues, { To, ProposedTo: To, CustomerAddress: address });
    if (isInbound && !hasTypedSender)
      Object.assign(row.currentValues, { [senderField]: Sender, ProposedSender: Sender });
    form.refresh();
  }

  #updateDirection(form: RecordForm): void {
    const { row } = form;
    const isInbound = row.get(directionField) === 'CRV_WQP_INBOUND';
    if (isInbound === (row.get('IsInbound') ?? false)) return;
    row.currentValues.IsInbound = isInbound;
    // The server fills in the user as the sender of all other emails.
    if (!isInbound) for (const name of [senderField, 'ProposedSender']) delete row.currentValues[name];
    const [proposedAddress] = [row.get('ProposedTo')].flat();
    if (String(row.get('To') ?? '') === String(row.get('ProposedTo') ?? ''))
      this.#propose(form, row.get('CustomerAddress') ?? proposedAddress);
  }

  /** Deals have a main contact, but no email address. It arrives with the contacts of their account. */
  #fillInMainContact(form: RecordForm, people: readonly Recipient[]): void {
    const { row } = form;
    if (!this.#isNew || this.#isForOther || !isEmpty(row.get('To')) || row.get('ProposedTo') !== undefined) return;
    const main = people.find(({ PartyId }) => util.isSameKey(PartyId, getCurrentRow()?.get('PrimaryContactId')));
    if (main) this.#propose(form, main.EmailAddress);
  }

  protected override async saveRecord(form: RecordForm, visit: ScreenVisit): Promise<model.Row | undefined> {
    const { row } = form;
    const formValues = { ...row.currentValues };
    writeRecipients(row, formValues, this.#recipients?.recipients.peek() ?? []);
    // These fields exist only in the form.
    for (const name of EMAIL_RECIPIENT_FIELDS) delete row.currentValues[name];
    row.put('MessageContent', toStoredMarkup(formValues.MessageContent, row.getSnapshot()?.MessageContent));
    let isRemembered = false;
    // Stored before the server answers, since the app may be closed by then.
    const remember = async (key: string | undefined) => {
      isRemembered = this.#isNew && key !== undefined;
      if (isRemembered) await rememberMessage(row, key);
    };
    const saved = await commitForm(visit.stateId, form, this.routerState, {
      onStored: remember,
      onSaved: (message) => !isRemembered && this.#isNew && rememberMessage(message),
    });
    if (!saved) row.setCurrentValues({ ...formValues, recipients: row.get('recipients') });
    if (isRemembered) void ptqProcessedSubscription();
    return saved;
  }

  async #create(visit: ScreenVisit): Promise<model.Row> {
    const { objectName, contextParams: context } = this.routerState;
    const userEmail = state.store.getState().detail.userdetails?.data?.rows[0]?.get('EmailAddress');
    const request = {
      objectName,
      navigationRowStack: getRowStack(),
      context,
      ...(typeof userEmail === 'string' && { userEmail }),
    };
    const row = await state.store.dispatch(actions.fetchNewRow(`${visit.stateId}-create`, request));
    const initialValues = findMessageValues(getCurrentRow(), context);
    for (const [name, value] of Object.entries(initialValues)) row.currentValues[name] ??= value;
    return row;
  }

  async #read(visit: ScreenVisit): Promise<model.Row | undefined> {
    const { objectName, contextParams } = this.routerState;
    const MessageNumber = contextParams?.messageNumber;
    const storedRow = util.Utility.isLocalPrimaryKey(MessageNumber)
      ? state.store.getState().ptq.transactions?.data?.find(({ primaryKey }) => primaryKey === MessageNumber)?.row
      : await readRecord(
          visit,
          getRouteDefForSelectorNavigation(objectName, { MessageNumber }),
          `${objectName}-${MessageNumber}`,
        );
    const row = storedRow?.copy();
    if (!row) return undefined;
    const { currentValues } = row;
    Object.assign(currentValues, readRecipients(currentValues), {
      MessageContent: toEditableText(currentValues.MessageContent),
    });
    return row;
  }
}
