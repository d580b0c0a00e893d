import { actions, type model, state, util } from 'vkcore';
import { say } from '../../i18n/layouts.ts';
import { getCurrentRow } from '../../navigation/actionHandler.ts';
import { getRouteDefForSelectorNavigation } from '../../navigation/routeDefHelper.ts';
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
import { Constants } from '../../vocabulary/index.ts';
import type { Subject } from '../edit/startFlows.ts';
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
    ...(!isEmpty(address) && { To: [address] }),
  };
}

const { EMAIL_RECIPIENT_FIELDS } = Constants;

/** Hidden when editing, since users can't change which records a logged email is about. */
const fixedFields = ['AccountPartyUniqueName', 'LeadName', 'OpportunityName'];

/**
 * Logs an email that the user has exchanged with customers, or edits a logged one. The email itself is sent by the mail
 * app.
 */
export default class ConversationMessagesViewModel extends EditViewModel {
  #recipients: LikelyRecipients | undefined;
  /** True as soon as the form has proposed a recipient, whom the user may then remove. */
  #hasRecipient = false;

  protected override get hiddenFields(): readonly string[] {
    return this.#isNew ? [] : fixedFields;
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
  }

  /** Deals have a main contact, but no email address. It arrives with the contacts of their account. */
  #fillInMainContact(form: RecordForm, people: readonly Recipient[]): void {
    const { childObject, relatedObject } = this.routerState.contextParams ?? {};
    const isForOther = childObject !== undefined || relatedObject !== undefined;
    if (!this.#isNew || this.#hasRecipient || isForOther) return;
    const main = people.find(({ PartyId }) => util.isSameKey(PartyId, getCurrentRow()?.get('PrimaryContactId')));
    this.#hasRecipient = main !== undefined || !isEmpty(form.row.get('To'));
    if (!main || !isEmpty(form.row.get('To'))) return;
    form.row.currentValues.To = [main.EmailAddress];
    form.refresh();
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
