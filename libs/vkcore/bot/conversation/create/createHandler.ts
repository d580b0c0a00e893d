/*
 * Walks a user through the fields that a new record still needs and builds the question for each.
 * Initializing picks the fields to ask for and subscribes to script notifications, which can add
 * or drop fields while the dialogue runs. From then on a position in that list drives everything:
 * getNextUserAction moves it past fields that need no question, and accept moves it on after a
 * value is stored. The row, the lists, the position and the subscription belong together, so
 * resetting, suspending and resuming treat them as one state.
 */
import type { Row } from '../../../model/row.ts';
import { Runtime } from '../../../runtime/runtime.ts';
import type { ScriptOutcome } from '../../../scripting/api/scriptOutcome.ts';
import {
  AssistantFieldUpdateNotifier,
  type CreateConversation,
} from '../../../scripting/events/assistantFieldUpdateNotifier.ts';
import { FieldUpdateNotifierRegistry } from '../../../scripting/events/fieldUpdateNotifierRegistry.ts';
import type { BotQueryRequest } from '../../contract/botQueryRequest.ts';
import { CreateFieldInputUserAction } from '../../contract/userActions.ts';
import { BotLimits, BotUserActionType } from '../../contract/vocabulary.ts';
import { BotLovProvider, type LovEntry } from '../../language/lovs.ts';
import { formatData } from '../../language/params.ts';
import { type CreateField, readCreateFields } from './createFields.ts';

/**
 * Reduces a dotted path to its last segment, so "Note.NoteTypeCode" gives "NoteTypeCode". Without
 * a dot, lastIndexOf returns -1 and the slice starts at 0, which keeps the whole name.
 */
const lastPart = (attribute: string) => attribute.slice(attribute.lastIndexOf('.') + 1);

/**
 * Zero and false count as filled, so a field holding either isn't treated as unanswered.
 */
const isFilled = (value: unknown) => value !== undefined && value !== null && value !== '';

/** Asks for the fields of a new record, one after another. Handles only one record at a time. */
export class BotCreateConversationHandler implements CreateConversation {
  #row: Row | undefined;
  /** Fields that the user is asked for. */
  #fields: CreateField[] = [];
  /**
   * Holds the same field objects as #fields, so a change to `mandatory` or `hasSkipped` shows in
   * both lists.
   */
  #allFields: readonly CreateField[] = [];
  /**
   * Position of the current question in #fields. It equals the length of the list once nothing is
   * left to ask.
   */
  #index = 0;
  #stopListening: (() => void) | undefined;
  child = '';
  /**
   * Stays -1, with `child` empty, when the fields belong to the record itself and not to one of
   * its child rows.
   */
  childIndex = -1;
  /** True when the record is a follow-up to an appointment. */
  isFollowUp = false;
  /** Number of replies in a row without a valid value. */
  repeatCount = 0;
  scriptOutcomeMessages: unknown;
  readonly userEntered = new Set<string>();

  static getInstance(): BotCreateConversationHandler {
    return Runtime.current.getOfUser(BotCreateConversationHandler);
  }

  /**
   * Throws when no record is set, so check isCreating before calling anything that reads or writes
   * values.
   */
  get row(): Row {
    if (!this.#row) throw new Error('No record is being created');
    return this.#row;
  }

  get isCreating(): boolean {
    return this.#row !== undefined;
  }

  isCreatingRow(row: Row): boolean {
    return this.#row === row;
  }

  get resource(): string {
    return this.row._getResourceName();
  }

  get field(): CreateField | undefined {
    return this.#fields[this.#index];
  }

  /** All fields of the form, including those that the user isn't asked for. */
  get layoutFields(): readonly CreateField[] {
    return this.#allFields;
  }

  /** Call this before the record's scripts run, because they determine which fields to ask for. */
  async initializeCreateConversation(row: Row, { child }: Pick<BotQueryRequest, 'child'>): Promise<void> {
    if (!child) return this.initConversation(row);
    const index = row.addNewChildRow(child);
    const item = row.getChildRow(child, index);
    if (child === 'Note' && item && !item.NoteTypeCode) item.NoteTypeCode = 'GENERAL';
    return this.initConversation(row, child, index);
  }

  async initConversation(row: Row, child = '', childIndex = -1): Promise<void> {
    this.resetConversation();
    this.#row = row;
    this.child = child;
    this.childIndex = childIndex;
    this.#listen();
    // Until this resolves both lists are empty: `field` is undefined and script notifications find
    // no field to insert. Wait for it before asking for the next question.
    this.#allFields = await readCreateFields(row, child, childIndex);
    this.#fields = this.#allFields.filter(
      (field) => !field.hidden && (field.mandatory || field.mandatoryInConversation),
    );
  }

  /**
   * Assigns new arrays instead of emptying the old ones, because a function returned by keep may
   * still hold those.
   */
  resetConversation(): void {
    this.#stopListening?.();
    this.#stopListening = undefined;
    this.#row = undefined;
    this.#fields = [];
    this.#allFields = [];
    this.#index = 0;
    this.child = '';
    this.childIndex = -1;
    this.isFollowUp = false;
    this.repeatCount = 0;
    this.userEntered.clear();
  }

  /** Sets the record aside, so that another one can be created. Returns a function that continues with this one. */
  suspend(): () => void {
    const resume = this.keep();
    this.resetConversation();
    return resume;
  }

  /** Returns a function that continues with the present record, or with none. */
  keep(): () => void {
    const { child, childIndex, isFollowUp, repeatCount } = this;
    const [row, fields, allFields, index] = [this.#row, this.#fields, this.#allFields, this.#index];
    // Copied because resetConversation clears this set in place.
    const userEntered = [...this.userEntered];
    return () => {
      // Ends the subscription of whichever record is present by now, before the kept state
      // replaces it.
      this.resetConversation();
      Object.assign(this, { child, childIndex, isFollowUp, repeatCount });
      [this.#row, this.#fields, this.#allFields, this.#index] = [row, fields, allFields, index];
      for (const name of userEntered) this.userEntered.add(name);
      if (row) this.#listen();
    };
  }

  /**
   * Reads from the child row if there is one, and otherwise from the record itself.
   */
  getFieldValue(name: string): unknown {
    const item = this.child ? this.row.getChildRow(this.child, this.childIndex) : undefined;
    return item ? item[name] : this.row.get(name);
  }

  putFieldValue(name: string, value: unknown): void {
    const item = this.child ? this.row.getChildRow(this.child, this.childIndex) : undefined;
    const type = this.row.getDefinition().getTypeDefinition();
    // For the record itself, just strings for attributes of type "attachment" go through
    // formatData. Values of a child row are formatted whatever their type.
    const isLongText = typeof value === 'string' && type.getAttribute(name)?.type === 'attachment';
    if (item) item[name] = formatData(type.children.get(this.child), name, value);
    else this.row.put(name, isLongText ? formatData(type, name, value) : value);
  }

  /** Call this when the value of a field is set. Continues with the next field. */
  accept(name: string): void {
    this.userEntered.add(name);
    this.repeatCount = 0;
    this.#index++;
  }

  /**
   * Leaves the position alone; getNextUserAction then passes the field if it is optional. A
   * mandatory one is asked again, with `hasSkipped` set on the question.
   */
  skip(): void {
    if (this.field) this.field.hasSkipped = true;
  }

  /** Returns undefined if there is nothing left to ask. */
  async getNextUserAction(): Promise<CreateFieldInputUserAction | undefined> {
    let field = this.field;
    while (field) {
      // A field with mandatoryInConversation is asked even if it already has a value, such as a
      // default. It takes accept, or a skip if it's optional, to get past it.
      const isAnswered = isFilled(this.getFieldValue(field.name)) && !field.mandatoryInConversation;
      if (!isAnswered && !(field.hasSkipped && !field.mandatory)) break;
      this.#index++;
      field = this.field;
    }
    return field && this.#questionFor(field);
  }

  async getLov(field: CreateField): Promise<readonly LovEntry[]> {
    const path = this.child ? `${this.child}.${field.name}` : field.name;
    return BotLovProvider.getInstance().getLov(this.resource, path);
  }

  async getLovMeaning(field: CreateField, value = this.getFieldValue(field.name)): Promise<string | undefined> {
    // A field with a target entity refers to another record, so its value isn't looked up in the
    // list.
    if (!field.isLov || field.targetEntity || !isFilled(value)) return undefined;
    const meaning = (await this.getLov(field)).find(({ LookupCode }) => LookupCode === value)?.Meaning;
    return typeof meaning === 'string' ? meaning : undefined;
  }

  // The following methods are called while scripts run.

  fieldUpdateMandatory(_key: string, _resource: string, attribute: string, isMandatory: boolean): void {
    const name = lastPart(attribute);
    if (isMandatory) this.#insert(name, true);
    else this.#remove(name);
  }

  fieldUpdateVisible(_key: string, _resource: string, attribute: string, isVisible: boolean): void {
    const name = lastPart(attribute);
    if (isVisible) this.#insert(name, false);
    else this.#remove(name);
  }

  setScriptOutcomeMessages(outcome: ScriptOutcome): void {
    // An outcome without messages leaves the earlier ones in place.
    if (outcome.messages.length > 0) this.scriptOutcomeMessages = outcome.messages;
  }

  /**
   * Overwrites the previous stop function, so call resetConversation first, as both callers do.
   */
  #listen(): void {
    this.#stopListening = FieldUpdateNotifierRegistry.getIntance().addNotifier(new AssistantFieldUpdateNotifier(this));
  }

  #insert(name: string, isMandatory: boolean): void {
    const field = this.#allFields.find((candidate) => candidate.name === name);
    if (!field || this.#fields.some((other) => other.name === name)) return;
    field.mandatory ||= isMandatory;
    field.hidden = false;
    // Asks for the field right after the current one: with [A, B, C] at position 1, inserting D
    // gives [A, B, D, C]. If all questions are done, splice appends the field, which makes it the
    // current one.
    if (field.mandatory || field.mandatoryInConversation) this.#fields.splice(this.#index + 1, 0, field);
  }

  #remove(name: string): void {
    // Fields before the position stay even if their name matches, since removing one would shift
    // the list and make the position skip a question.
    this.#fields = this.#fields.filter((field, position) => position < this.#index || field.name !== name);
  }

  async #questionFor(field: CreateField): Promise<CreateFieldInputUserAction> {
    const { name, label, type, displayType, mandatory } = field;
    const question = new CreateFieldInputUserAction(BotUserActionType.CREATE_FIELD_INPUT, {
      label,
      dataType: type,
      defaultValue: this.getFieldValue(name),
      field: name,
      allowSkip: !mandatory,
      lovMeaning: await this.getLovMeaning(field),
      displayType,
    });
    if (field.hasSkipped) question.hasSkipped = true;
    if (this.repeatCount > 0) question.repeatCount = this.repeatCount;
    // After too many invalid replies the question points to the form and carries neither a target
    // entity nor a list of choices.
    if (this.repeatCount > BotLimits.BOT_CONVERSATION_REPEAT_COUNT) question.continueInForm = true;
    else if (field.targetEntity) question.dclResource = field.targetEntity;
    else if (field.isLov && type !== 'boolean') question.lovData = await this.getLov(field);
    return question;
  }
}
