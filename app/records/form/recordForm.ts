import { batch, computed, observable, type ReadonlyObservable, unwrap } from 'kxs/kxobservable';
import { actions, type model, state } from 'vkcore';
import { say } from '../../i18n/forms.ts';
import { FormLayouts } from '../../layout/formLayouts.ts';
import type { FormField } from '../../layout/layoutField.ts';
import type { FieldSetTemplate } from '../../layout/layoutTemplate.ts';
import { findChildItems, isManyToMany } from '../../navigation/recordFacts.ts';
import { logGesture } from '../../shell/userActionLog.ts';
import { offerChoices, populateRowDataIntoEditTemplates, slicesOf } from '../../templates/fill/fillForm.ts';
import { fillChildSection } from '../../templates/fill/sections.ts';
import { isEmpty, itemsOf } from '../../templates/record.ts';
import { ListsOfValues } from '../../templates/values/listsOfValues.ts';

import { Constants } from '../../vocabulary/index.ts';
import { fetchDependentLists } from '../dependentLists.ts';
import { relationOf, toPairs } from '../relation.ts';
import { refersToDeleted } from '../saving/deletedRecords.ts';
import type { ScreenVisit } from '../screenVisit.ts';
import { handleAllDayFlag, handleEditEvents, joinTimes, validateTimes, wasOnlyEndEntered } from './activityTimes.ts';
import { FieldLocks } from './fieldLocks.ts';
import { formFieldsOf, isInline } from './formSections.ts';
import { FormOrigins, joinAddress, keepUnchangedMoments, toRecordValue } from './formValues.ts';
import { type EditedItem, mergeIntoRecord, mergeNewerAnswer, mergeNewerItem } from './newerAnswer.ts';
import { type FormState, parkedForm } from './parkedForm.ts';
import { storeReferencedRecords } from './referencedRecords.ts';
import { ScriptEffects } from './scriptEffects.ts';
import { findChangeOwner, findOwner } from './scriptOwners.ts';
import { type Changes, UserEdits } from './userEdits.ts';
import { isLeftEmpty, type ValidationOptions, validateField, validateSeries } from './validateField.ts';

type RecordValues = model.Row['currentValues'];

export interface FormOptions extends ValidationOptions {
  /** Parameters with which the screen was opened. The company's scripts also receive them. */
  readonly request: { readonly objectName: string };
  /** Child collection whose item is edited instead of the record itself. */
  readonly childName?: string | undefined;
  /** True if the child item is new. Its record may already exist. */
  readonly isNewItem?: boolean;
  /** Values of the suggestion that the user is following. Scripts can't change these fields. */
  readonly suggestedValues?: Readonly<Record<string, unknown>> | undefined;
  /** Fields that this form hides, whatever its layout says. */
  readonly hiddenFields?: readonly string[];
}

/** Events that the company's scripts can handle. The scripts for addresses are packaged with the app. */
export type PageEvent = 'onEdit' | 'onLoad' | 'copyAccountAddress' | 'removeCopiedAccountAddress';

/** New value from an input. */
export interface FieldChange {
  readonly name: string;
  readonly value: unknown;
  /** False if the app itself has set the value. Defaults to true. */
  readonly userActionUpdate?: boolean;
  /** True if the value is the end of an appointment, typed as a time that can also mean 12 hours earlier or later. */
  readonly isHalfOpen?: boolean;
  /** True if the value is the end of an appointment, typed together with its day. */
  readonly hasDay?: boolean;
  /** For a field of an inline child collection: the `child` of its section. Must be the same object, not a copy. */
  readonly child?: object | undefined;
  /** True while the user fills in related fields, so that missing values aren't reported yet. */
  readonly doNotvalidate?: boolean;
}

/** New value from the address input. */
export interface AddressChange {
  readonly changedItem: FieldChange;
  /** Parts of the address, in the order in which they are written. */
  readonly addressFields: readonly string[];
}

type EnteredItem = Pick<EditedItem, 'childName' | 'editedFields' | 'index'>;

/** Values and items that the user has entered in another form. */
export interface EnteredInput {
  readonly names: readonly string[];
  readonly items: readonly EnteredItem[];
}

/** Object into which a field writes its value. */
interface Target {
  readonly values: RecordValues;
  readonly childName?: string | undefined;
  /** Index of the item in its collection, or -1 for the record itself. */
  readonly index: number;
}

const isUnreadable = ({ props, hidden, readonly }: FormField) =>
  props.unreadable.value !== '' && !hidden.value && !readonly.value;

/** Kinds of fields that are trimmed before saving, since phones add a space after each word that they complete. */
const trimmedKinds: readonly string[] = ['text', 'email', 'url', 'phone', 'mobile'];

const getPath = ({ childName }: Target, name: string) => (childName ? `${childName}.${name}` : name);

/**
 * Form for a record, or for an item in one of its child collections. Edits change the row immediately, but reach the
 * server or the queue only when the record is saved. Values that nobody edits stay exactly as they were.
 */
export class RecordForm {
  /** Filled sections, in the order in which they are shown. Assigning another array rebuilds the form. */
  readonly sections = observable<readonly FieldSetTemplate[]>([]);
  /** Number of fields that show an error. */
  readonly errorCount = observable(0);
  readonly edits: UserEdits;
  /** Reopens the form if the user left it during a save. */
  reopen: (() => void) | undefined;

  #row: model.Row | undefined;
  #childIndex = -1;
  /** Input from before the user's visit to another screen, until its fields exist. */
  #parkedInput: Pick<FormState, 'unreadableTexts' | 'enteredValues'>;
  /** True after the user has tried to save. From then on, all missing values are reported. */
  #reportsMissingValues = false;
  /** How the user has typed the end of an appointment. */
  #typedEnd: Pick<FormState, 'isEndHalfOpen' | 'hasEndDay'>;
  #origins = new FormOrigins();
  /** Values that the user's edits have written into the record. */
  readonly #writtenValues = new Map<FormField, unknown>();
  /** Source of each field's value, by name. A value that the user has entered stays theirs if scripts reformat it. */
  readonly #sources = new Map<string, 'user' | 'script'>();
  #scripts: Promise<unknown> = Promise.resolve();
  /** Resolves when the device has the records that the next scripts need. */
  #references: Promise<unknown> = Promise.resolve();
  readonly #effects: ScriptEffects;
  readonly #locks = new FieldLocks();
  #listsTimer: ReturnType<typeof setTimeout> | undefined;

  private constructor(
    private readonly visit: ScreenVisit,
    readonly options: FormOptions,
    private readonly layouts: FormLayouts,
  ) {
    const owners = [...new Set([options.request.objectName, this.#owner])];
    for (const owner of owners) {
      visit.follow(
        ({ lov }) => lov[owner],
        () => {
          this.#listsTimer ??= setTimeout(() => this.#updateChoices());
        },
      );
    }
    visit.onEnd(() => clearTimeout(this.#listsTimer));
    // Hidden fields have no errors.
    const describeFields = () =>
      this.sections.value.flatMap(formFieldsOf).map((field) => (field.hidden.value ? 'hidden' : isUnreadable(field)));
    visit.onEnd(computed(() => describeFields().join()).subscribe(() => this.#validate()));
    const parked = parkedForm.take(visit.stateId);
    this.edits = new UserEdits(parked?.editsBegan, (name, row) => this.#isSaved(name, row));
    this.#parkedInput = parked ?? {};
    for (const name of parked?.scriptedFields ?? []) this.#sources.set(name, 'script');
    this.#typedEnd = { isEndHalfOpen: parked?.isEndHalfOpen ?? false, hasEndDay: parked?.hasEndDay ?? false };
    this.#effects = new ScriptEffects(owners, options.childName, parked?.effects);
    if (parked?.running) void this.#refreshAfter(parked.running);
  }

  /** Rejects if the user has no access to the type, or if the type has no form. */
  static async load(visit: ScreenVisit, options: FormOptions): Promise<RecordForm> {
    return new RecordForm(visit, options, await FormLayouts.load(options.request.objectName, options.childName));
  }

  /** Type whose scripts and lists of values this form uses. */
  get #owner(): string {
    return findOwner(this.options.request.objectName, this.options.childName);
  }

  /** Available after the first call to `edit`. */
  get row(): model.Row {
    if (!this.#row) throw new Error('The form has no record yet');
    return this.#row;
  }

  /** True if a script forbids saving the record in its current state. */
  get isSaveDisabled(): ReadonlyObservable<boolean> {
    return this.#effects.isSaveDisabled;
  }

  /** Whether the user would lose any input, including dates that couldn't be read. */
  get isUnsaved(): boolean {
    return this.edits.hasUnsavedChanges(this.row) || this.sections.peek().flatMap(formFieldsOf).some(isUnreadable);
  }

  get childIndex(): number {
    return this.#childIndex;
  }

  /** Object into which the fields write: the record's values, or those of the item. */
  get values(): RecordValues {
    const { childName } = this.options;
    if (!childName) return this.row.currentValues;
    const item = this.row.getChildRow(childName, this.#childIndex);
    if (!item) throw new Error(`The edited item is missing in ${childName}`);
    return item;
  }

  /** Opens the form for a record. Other code that changes the row must call `refresh` afterwards. */
  edit(row: model.Row, childIndex = -1): void {
    this.#row = row;
    this.#childIndex = childIndex;
    this.refresh();
    const { unreadableTexts = {}, enteredValues = {} } = this.#parkedInput;
    for (const [path, field, value] of this.#fieldsByPath()) {
      const text = unreadableTexts[path];
      if (text) field.props.unreadable.value = text;
      // The user may have picked another value in the meantime.
      if (Object.hasOwn(enteredValues, path) && Object.is(enteredValues[path], value)) {
        this.#writtenValues.set(field, value);
        this.#sources.set(field.name, 'user');
      }
    }
    this.#parkedInput = {};
    // The connection may be slow or gone when the user changes a field.
    void this.#storeReferencedRecords();
  }

  /** Returns all fields with their paths and their values in the record. */
  #fieldsByPath(): readonly (readonly [path: string, field: FormField, value: unknown])[] {
    return this.sections.peek().flatMap((section) => {
      const target = this.#targetOf(section);
      return formFieldsOf(section).map(
        (field) => [getPath(target, field.name), field, target.values[field.name]] as const,
      );
    });
  }

  /** Stores the effects of scripts while the user is on another screen. The next form for the record restores them. */
  park(): void {
    this.#collectEffects();
    // All changes to the record from now on count as the user's.
    this.edits.begin(this.row);
    parkedForm.put({ ...this.state, running: this.#scripts }, this.visit.stateId);
  }

  get state(): FormState {
    const fields = this.#fieldsByPath();
    const unreadableTexts = Object.fromEntries(
      fields.flatMap(([path, { props }]) => (props.unreadable.peek() ? [[path, props.unreadable.peek()]] : [])),
    );
    const enteredValues = Object.fromEntries(
      fields.flatMap(([path, field, value]) => (this.#writtenValues.has(field) ? [[path, value]] : [])),
    );
    return {
      effects: this.#effects.state,
      editsBegan: this.edits.changesBefore,
      unreadableTexts,
      enteredValues,
      scriptedFields: [...this.#sources].flatMap(([name, source]) => (source === 'script' ? name : [])),
      ...this.#typedEnd,
    };
  }

  /** Deletes the stored state, because the user won't return to the form. */
  unpark(): void {
    parkedForm.take(this.visit.stateId);
  }

  /** Call this after anything other than the form has changed the record, such as a picker or a script. */
  refresh(): void {
    const { childName, request, suggestedValues, hiddenFields = [] } = this.options;
    const { row, values } = this;
    this.#restoreSuggestedValues(this.#collectEffects());
    // After an edit, the record may match no layout anymore. The user must still be able to save their input.
    const sections = this.layouts.choose(row, childName ? values : undefined) ?? this.sections.peek();
    if (sections.length === 0) throw new Error(`No form of ${request.objectName} matches this record`);
    batch(() => {
      this.#dropOverwrittenChanges();
      const record = childName ? { currentValues: values, parent: row } : row;
      const { lov } = state.store.getState();
      populateRowDataIntoEditTemplates(sections, record, lov, request.objectName, childName);
      for (const section of sections) {
        const { values: current } = this.#targetOf(section);
        handleAllDayFlag(request.objectName, formFieldsOf(section), current);
        for (const field of formFieldsOf(section)) {
          if (!field.props.touched.peek()) this.#origins.remember(field, current[field.name]);
        }
      }
      this.#locks.release();
      this.#effects.show(sections, (name) => Boolean(suggestedValues?.[name]));
      for (const field of sections.flatMap(formFieldsOf))
        if (hiddenFields.includes(field.name)) field.hidden.value = true;
      this.sections.value = sections;
      this.#validate();
    });
    this.#fetchDependentLists();
  }

  /** Shows the record's times again, including those that the user has changed. Needed in a new time zone. */
  refreshTimes(): void {
    const fields = this.sections.peek().flatMap(formFieldsOf);
    for (const { type, props } of fields)
      if (unwrap(type) === 'datetime' && !props.unreadable.peek()) props.touched.value = false;
    this.refresh();
  }

  /** Resolves when no more scripts are running that could change the record. */
  async settle(): Promise<void> {
    for (let scripts: unknown; scripts !== this.#scripts; ) {
      scripts = this.#scripts;
      await scripts;
    }
  }

  /**
   * Shows the server's latest values in all fields that the user hasn't touched. Returns false if there is nothing new.
   */
  mergeNewer(newer: model.Row): boolean {
    if (this.options.childName) return this.#mergeNewerItem(newer, this.options.childName);
    // The user has tried to save, so this answer may be older than their input.
    if (this.#reportsMissingValues) return false;
    const touched = this.sections.peek().flatMap((section) => {
      const fields = formFieldsOf(section).filter(({ props }) => props.touched.peek());
      return isInline(section) && fields.length > 0 ? section.child.name : fields.map(({ name }) => name);
    });
    const edited = joinTimes(this.options.request.objectName, [...touched, ...Object.keys(this.row.getChanges())]);
    if (!mergeNewerAnswer(this.row, newer, edited)) return false;
    this.refresh();
    return true;
  }

  /** Returns which fields the user has edited in this form of a child item. */
  describeItem(childName: string): EditedItem {
    const fields = this.sections.peek().flatMap(formFieldsOf);
    const isEdited = (field: FormField) => field.props.touched.peek() || this.#writtenValues.has(field);
    const editedFields = fields.filter(isEdited).map(({ name }) => name);
    const untouchedFields = fields.filter((field) => !isEdited(field)).map(({ name }) => name);
    return { childName, index: this.#childIndex, editedFields, untouchedFields };
  }

  /**
   * Like `mergeNewer`, for the form of a child item. Also runs the item's scripts again, since they have used outdated
   * values, for example for the total of a product.
   */
  #mergeNewerItem(newer: model.Row, childName: string): boolean {
    const item = this.describeItem(childName);
    const index = mergeNewerItem(this.row, newer, item);
    if (index === undefined) return false;
    this.#childIndex = index;
    this.refresh();
    this.runScriptsOf(item.editedFields);
    return true;
  }

  /** Merges the server's newer values into an edited child item, and runs the item's scripts again. */
  mergeEditedItem(newer: model.Row, item: EditedItem): void {
    if (mergeIntoRecord(this.row, newer, item)) this.#runItemScripts(item);
  }

  #runItemScripts({ childName, index, editedFields }: EnteredItem): void {
    for (const name of editedFields) this.#runScripts(`${childName}.${name}`, index);
  }

  /**
   * Runs the scripts for input from another form that the record already contains. They can't replace this input,
   * because users have already seen it together there.
   */
  async runScriptsOfInput({ names, items }: EnteredInput): Promise<void> {
    const values = names.map((name) => [name, this.values[name]] as const);
    this.runScriptsOf(names);
    for (const item of items) this.#runItemScripts(item);
    await this.settle();
    if (this.visit.isOver) return;
    const replaced = values.filter(([name, value]) => {
      const field = this.findField(name);
      return !Object.is(this.values[name], value) && !(field && this.#writtenValues.has(field));
    });
    if (replaced.length === 0) return;
    Object.assign(this.values, Object.fromEntries(replaced));
    this.refresh();
  }

  /**
   * Clears references to records that the user has deleted after leaving the form. Returns the names of the cleared
   * fields.
   */
  clearDeletedReferences(): readonly string[] {
    const { values, row } = this;
    const sections = this.sections.peek();
    const fields = sections
      .filter((section) => !isInline(section))
      .flatMap(formFieldsOf)
      .filter(({ props }) => refersToDeleted(values, props));
    for (const { sourceKey } of fields.flatMap(({ props }) => toPairs(props.fieldMapping))) values[sourceKey] = null;
    const links = sections.flatMap((section) => (section.kind === 'child' ? relationOf(section.child) : []));
    const removed = links.filter(isManyToMany).flatMap((link) => {
      const { collection, items } = findChildItems(row, link);
      const deleted = items.filter((item) => refersToDeleted(item, link.props ?? {}));
      return deleted.map((item) =>
        row.removeChildRow(collection, itemsOf(row.currentValues, collection).indexOf(item)),
      );
    });
    if (fields.length + removed.length > 0) this.refresh();
    return fields.map(({ name }) => name);
  }

  /** Handles a new value from an input. */
  change({
    name,
    value,
    userActionUpdate,
    isHalfOpen = false,
    hasDay = false,
    child,
    doNotvalidate,
  }: FieldChange): void {
    // The app itself has set this value, so the record already contains it.
    if (userActionUpdate === false) return;
    const { request, childName } = this.options;
    logGesture(Constants.EDIT_FORM_FIELD, request.objectName, { FIELD: name, childObjectName: childName });
    this.edits.begin(this.row);
    const inlineSection = this.sections.peek().find((section) => isInline(section) && section.child === child);
    const field = this.findField(name, inlineSection);
    const target = this.#targetOf(inlineSection, true);
    const path = getPath(target, name);
    const type = this.row.getDefinition().typeDefinition.getAttribute(path)?.type;
    const oldValue = target.values[name];
    const converted = toRecordValue(value, type, oldValue);
    const restored = field ? this.#origins.restore(field, converted) : converted;
    const newValue = isEmpty(restored) && isEmpty(oldValue) ? oldValue : restored;
    const isChanged = !Object.is(oldValue, newValue);
    const original = target.childName ? {} : (this.row.getSnapshot() ?? {});
    const entered = { isOnlyEnd: wasOnlyEndEntered((each) => this.hasEntered(each)), ...this.#typedEnd };
    const writtenValues = isChanged
      ? keepUnchangedMoments(handleEditEvents(request.objectName, name, newValue, target.values, entered), original)
      : {};
    if (field?.startField) this.#typedEnd = { isEndHalfOpen: isHalfOpen, hasEndDay: hasDay };
    Object.assign(target.values, writtenValues);
    if (field) this.#writtenValues.set(field, target.values[name]);
    this.#sources.set(name, 'user');
    const clearedFields = isChanged ? this.#clearDependents(name, target) : [];
    if (isChanged && field?.hasScripts) this.#runScripts(path, target.index);
    for (const cleared of clearedFields)
      if (this.findField(cleared, inlineSection)?.hasScripts) this.#runScripts(getPath(target, cleared), target.index);
    const hasSameLayout = this.layouts.choose(this.row, childName ? this.values : undefined) === this.sections.peek();
    if (!hasSameLayout || Object.keys(writtenValues).length > 1 || clearedFields.length > 0) this.refresh();
    // An error that is already shown must disappear when the user corrects the field.
    else if (!doNotvalidate || this.#reportsMissingValues || this.errorCount.peek() > 0) this.#validate();
    if (isChanged && field?.isParentLov) {
      this.#fetchDependentLists();
      this.#updateChoices();
    }
  }

  /**
   * Clears the choices that depend on a changed field, such as the region after a change of country. Otherwise they
   * would be saved, although the form no longer shows them. Returns the names of the cleared fields.
   */
  #clearDependents(name: string, { values, childName }: Target): readonly string[] {
    const { typeDefinition } = this.row.getDefinition();
    const { attributes } = (childName && typeDefinition.children.get(childName)) || typeDefinition;
    return [...attributes.values()]
      .filter((attribute) => attribute.getParentLov() === name && !isEmpty(values[attribute.name]))
      .flatMap((dependent) => {
        values[dependent.name] = null;
        return [dependent.name, ...this.#clearDependents(dependent.name, { values, childName, index: -1 })];
      });
  }

  /** Handles a new value for a part of an address. Also updates the complete address, which lists display. */
  changeAddress({ changedItem, addressFields }: AddressChange): void {
    const { values } = this;
    Object.assign(values, joinAddress(addressFields, { ...values, [changedItem.name]: changedItem.value }));
    this.change({ ...changedItem, doNotvalidate: true });
  }

  /** Validates all fields, and from then on reports every missing value. Returns true if the record can be saved. */
  async check(): Promise<boolean> {
    await this.#scripts;
    this.#reportsMissingValues = true;
    this.#trim();
    this.#validate();
    return this.errorCount.peek() === 0 && !this.isSaveDisabled.peek();
  }

  /**
   * Whether an attribute belongs to the record, or has a field: some forms also contain the fields of another record.
   */
  #isSaved(name: string, row: model.Row): boolean {
    const { attributes, children } = row.getDefinition().typeDefinition;
    const hasPlace = (section: FieldSetTemplate) =>
      ('child' in section && section.child.name === name) || formFieldsOf(section).some((field) => field.name === name);
    return attributes.has(name) || children.has(name) || this.sections.peek().some(hasPlace);
  }

  /** Finds a field in the given section, or in all sections except inline child collections. */
  findField(name: string, inlineSection?: FieldSetTemplate): FormField | undefined {
    const sections = inlineSection ? [inlineSection] : this.sections.peek().filter((section) => !isInline(section));
    return sections.flatMap(formFieldsOf).find((field) => field.name === name);
  }

  /** Whether the user has entered a value that a picker for another field must not replace. */
  hasEntered(name: string): boolean {
    const field = this.findField(name);
    const isSelector = field?.rawDisplayType === 'selector';
    return field !== undefined && !isSelector && this.#writtenValues.has(field) && !isEmpty(this.values[name]);
  }

  /** Returns the user's changes to the record, without defaults and without fields that only scripts have filled. */
  findEnteredChanges(): Changes {
    const changes = Object.entries(this.edits.findChanges(this.row));
    return Object.fromEntries(changes.filter(([name]) => this.#sources.get(name) !== 'script'));
  }

  /** Returns the names of the fields that scripts have filled. */
  #collectEffects(): readonly string[] {
    const names = this.#effects.collect();
    for (const name of names) if (!this.#sources.has(name)) this.#sources.set(name, 'script');
    return names;
  }

  /** Undoes the changes that scripts have made to fields with suggested values. */
  #restoreSuggestedValues(changedByScripts: readonly string[]): void {
    for (const name of changedByScripts) {
      const field = this.findField(name);
      if (!field || !this.options.suggestedValues?.[name]) continue;
      // The script has removed the reference, for example because the user has chosen another account.
      const keyName = field.props.fieldMapping?.[0]?.sourceKey;
      if (keyName && keyName !== name && isEmpty(this.values[keyName])) continue;
      this.values[name] = this.#writtenValues.has(field)
        ? this.#writtenValues.get(field)
        : this.#origins.originalValueOf(field);
    }
  }

  /** Forgets the user's changes to fields that a script or a picker has overwritten. */
  #dropOverwrittenChanges(): void {
    for (const section of this.sections.peek()) {
      const { values } = this.#targetOf(section);
      for (const field of formFieldsOf(section)) {
        if (!this.#writtenValues.has(field) || Object.is(this.#writtenValues.get(field), values[field.name])) continue;
        this.#writtenValues.delete(field);
        field.props.touched.value = false;
      }
    }
  }

  #targetOf(section: FieldSetTemplate | undefined, shouldCreateItem = false): Target {
    const { childName } = this.options;
    if (!section || !isInline(section)) return { values: this.values, childName, index: this.#childIndex };
    const { name, itemKey } = section.child;
    const key = unwrap(itemKey?.value);
    const items = itemsOf(this.row.currentValues, name);
    let index = items.findIndex((item) => itemKey && key !== undefined && item[itemKey.name] === key);
    if (index < 0 && shouldCreateItem) {
      index = this.row.addNewChildRow(name);
      if (itemKey?.value) itemKey.value.value = this.row.getChildRow(name, index)?.[itemKey.name];
    }
    return { values: this.row.getChildRow(name, index) ?? {}, childName: name, index };
  }

  #validate(): void {
    const isNew = this.row.isNewRow() || this.options.isNewItem === true;
    const seenValues = this.row.getSnapshot() ?? {};
    let errorCount = 0;
    batch(() => {
      for (const section of this.sections.peek()) {
        const { values, index, childName } = this.#targetOf(section);
        // Must run first, because read-only fields aren't validated.
        this.#locks.update(formFieldsOf(section), { row: this.row, values, childName });
        const type = childName ?? this.options.request.objectName;
        // An item that the user hasn't started to fill in has no missing values.
        const isStarted =
          childName === undefined || (index >= 0 && !(isInline(section) && section.child.hidden.peek()));
        for (const field of formFieldsOf(section)) {
          const { valid, invalidMessage } = field.props;
          // The input itself shows the error. The record must not be saved, because it still contains the previous
          // value.
          if (isUnreadable(field)) {
            valid.value = false;
            invalidMessage.value = '';
            errorCount++;
            continue;
          }
          const error =
            isStarted && !field.hidden.peek()
              ? (validateField(field, values, this.options) ??
                validateTimes(type, field, values) ??
                validateSeries(field, values))
              : undefined;
          // Uses `#writtenValues` instead of `touched`, because a touched field may contain text that the form hasn't
          // received yet.
          const isUntouched = !this.#writtenValues.has(field) && isLeftEmpty(field, values);
          // Otherwise, a field that has just appeared would show an error before the user can fill it.
          const wasMissing = isNew || (childName === undefined && isLeftEmpty(field, seenValues));
          const isShown = error && (this.#reportsMissingValues || !(isUntouched && wasMissing));
          valid.value = !isShown;
          invalidMessage.value = isShown ? say(error) : '';
          if (isShown) errorCount++;
        }
      }
      this.errorCount.value = errorCount;
    });
  }

  /**
   * Removes what phones add to typed texts: spaces around them, and curly apostrophes in email addresses. Only call
   * this before saving, because users may need the spaces while they are typing.
   */
  #trim(): void {
    for (const section of this.sections.peek()) {
      const { values } = this.#targetOf(section);
      for (const field of formFieldsOf(section)) {
        const value = values[field.name];
        const isTrimmed = field.mandatory.peek() || trimmedKinds.includes(field.rawDisplayType);
        if (!this.#writtenValues.has(field) || typeof value !== 'string' || !isTrimmed) continue;
        values[field.name] = field.rawDisplayType === 'email' ? value.trim().replace(/[‘’]/g, "'") : value.trim();
        this.#writtenValues.set(field, values[field.name]);
      }
    }
  }

  /** Runs the company's scripts for events of the page. */
  runPageScripts(...events: readonly PageEvent[]): Promise<void> {
    const { visit, options, row, childIndex } = this;
    const request = {
      objectName: this.#owner,
      row,
      ...(options.childName && { childName: options.childName, childIndex }),
    };
    const run = async () => {
      await this.#scripts;
      for (const event of events) await state.store.dispatch(actions.onPageEvent(visit.stateId, event, request));
    };
    return this.#refreshAfter(run());
  }

  /**
   * Runs the scripts of fields and child collections that the user has changed outside of the form, such as in a
   * picker.
   */
  runScriptsOf(names: readonly string[]): void {
    const target = this.#targetOf(undefined);
    const { children } = this.row.getDefinition().typeDefinition;
    for (const name of names) this.#sources.set(name, 'user');
    for (const name of names)
      if (children.has(name) || this.findField(name)?.hasScripts) this.#runScripts(getPath(target, name), target.index);
  }

  #runScripts(path: string, index: number): void {
    const { request, childName } = this.options;
    const scriptRequest = { ...request, objectName: findChangeOwner(request.objectName, path, childName) };
    const change = actions.fieldValueChange(this.visit.stateId, scriptRequest, path, this.row, index);
    if (this.findField(path)?.props.targetEntity)
      this.#references = Promise.all([this.#references, this.#storeReferencedRecords()]);
    const run = this.#references.then(() => state.store.dispatch(change));
    void this.#refreshAfter(Promise.all([this.#scripts, run]));
  }

  async #storeReferencedRecords(): Promise<void> {
    if (this.options.childName) return;
    const sections = this.sections.peek().filter((section) => !isInline(section));
    await storeReferencedRecords(this.visit, sections.flatMap(formFieldsOf), this.row.currentValues);
  }

  #refreshAfter(scripts: Promise<unknown>): Promise<void> {
    const refreshed = scripts.then(() => {
      if (this.#row && !this.visit.isOver) this.refresh();
    });
    this.#scripts = refreshed;
    return refreshed;
  }

  /**
   * Fetches the choices of fields that depend on other fields. Must run after every change, including those by pickers,
   * scripts and the server.
   */
  #fetchDependentLists(): void {
    const objectName = this.#owner;
    for (const section of this.sections.peek()) {
      const { values, childName, index: childIndex } = this.#targetOf(section);
      const owner = { objectName, row: this.row, ...(childName && { childName, childIndex }) };
      fetchDependentLists(owner, formFieldsOf(section), values);
    }
  }

  #updateChoices(): void {
    this.#listsTimer = undefined;
    if (!this.#row) return;
    const objectType = this.options.request.objectName;
    const lovs = new ListsOfValues(slicesOf(state.store.getState().lov, objectType));
    batch(() => {
      for (const section of this.sections.peek()) {
        // The cards of items show the texts of codes.
        if (section.kind === 'child') fillChildSection(section, this.row, objectType, lovs);
        const { values, childName } = this.#targetOf(section);
        for (const field of formFieldsOf(section)) {
          if (field.isLov) offerChoices(field, { objectType, values, lovs, childName });
        }
      }
    });
  }
}
