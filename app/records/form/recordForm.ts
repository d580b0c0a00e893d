import { batch, computed, observable, type ReadonlyObservable, unwrap } from 'kxs/kxobservable';
import { actions, type model, state } from 'vkcore';
import { say } from '../../i18n/forms.ts';
import { FormLayouts } from '../../layout/formLayouts.ts';
import type { FormField } from '../../layout/layoutField.ts';
import type { FieldSetTemplate } from '../../layout/layoutTemplate.ts';
import { logGesture } from '../../shell/userActionLog.ts';
import { offerChoices, populateRowDataIntoEditTemplates, slicesOf } from '../../templates/fill/fillForm.ts';
import { isEmpty, itemsOf } from '../../templates/record.ts';
import { ListsOfValues } from '../../templates/values/listsOfValues.ts';

import { Constants } from '../../vocabulary/index.ts';
import { fetchDependentLists } from '../dependentLists.ts';
import type { ScreenVisit } from '../screenVisit.ts';
import { handleAllDayFlag, handleEditEvents, validateTimes } from './activityTimes.ts';
import { formFieldsOf, isInline } from './formSections.ts';
import { FormOrigins, joinAddress, toRecordValue } from './formValues.ts';
import { takeNewerAnswer } from './newerAnswer.ts';
import { type FormState, parkedForm } from './parkedForm.ts';
import { ScriptEffects } from './scriptEffects.ts';
import { findChangeOwner, findOwner } from './scriptOwners.ts';
import { UserEdits } from './userEdits.ts';
import { isLeftEmpty, type ValidationOptions, validateField } from './validateField.ts';

type RecordValues = model.Row['currentValues'];

export interface FormPlan extends ValidationOptions {
  /** What the screen was opened with, which the company's scripts are told too. */
  readonly request: { readonly objectName: string };
  /** The child collection whose item is edited instead of the record. */
  readonly childName?: string | undefined;
  /** The item is only being created, also where its record exists. */
  readonly isNewItem?: boolean;
  /** What the user follows a suggestion for. Scripts leave these fields as they are. */
  readonly suggested?: Readonly<Record<string, unknown>> | undefined;
  /** Fields that this form does not show, whatever its layout says. */
  readonly without?: readonly string[];
}

/** What the company's scripts can answer. Those for addresses ship with the app. */
export type PageEvent = 'onEdit' | 'onLoad' | 'copyAccountAddress' | 'removeCopiedAccountAddress';

/** What an input tells of a new value. */
export interface FieldChange {
  readonly name: string;
  readonly value: unknown;
  /** Absent means true. */
  readonly userActionUpdate?: boolean;
  /** The child collection that the field belongs to, as the section has it that is edited inside the record's form. */
  readonly child?: object | undefined;
  /** The user is about to change more that belongs to it, and hears of what is missing only when they save. */
  readonly doNotvalidate?: boolean;
}

/** What the input for addresses tells. */
export interface AddressChange {
  readonly changedItem: FieldChange;
  /** The parts of the address as it is written. */
  readonly addressFields: readonly string[];
}

/** What a field writes into. */
interface Target {
  readonly values: RecordValues;
  readonly childName?: string | undefined;
  /** Of the item in its collection, -1 for the record itself. */
  readonly index: number;
}

const isUnreadable = ({ props, hidden, readonly }: FormField) =>
  props.unreadable.value && !hidden.value && !readonly.value;

/** Phones add a blank after each word that they complete, which nobody means in these. */
const oneLineKinds: readonly string[] = ['text', 'email', 'url', 'phone', 'mobile'];

const pathIn = ({ childName }: Target, name: string) => (childName ? `${childName}.${name}` : name);

/**
 * A record, or an item of one of its child collections, while people change it. Edits go into the row at once, and to the
 * server or the queue with the save. What nobody changes keeps the very value that the record had.
 */
export class RecordForm {
  /** Filled, in the order in which they are shown. Another list lays the form out again. */
  readonly sections = observable<readonly FieldSetTemplate[]>([]);
  /** How many fields say that they have to be corrected. */
  readonly faults = observable(0);
  readonly edits: UserEdits;
  /** Shows the form again that the user has left while it was being saved. */
  reopen: (() => void) | undefined;

  #row: model.Row | undefined;
  #childIndex = -1;
  /** The user wanted to save, and so hears of all that is missing. */
  #isToBeComplete = false;
  #origins = new FormOrigins();
  /** What the user's edits have left in the record. */
  readonly #written = new Map<FormField, unknown>();
  #scripts: Promise<unknown> = Promise.resolve();
  readonly #effects: ScriptEffects;
  #listsTimer: ReturnType<typeof setTimeout> | undefined;

  private constructor(
    private readonly visit: ScreenVisit,
    readonly plan: FormPlan,
    private readonly layouts: FormLayouts,
  ) {
    const owners = [...new Set([plan.request.objectName, this.#owner])];
    for (const owner of owners) {
      visit.follow(
        ({ lov }) => lov[owner],
        () => {
          this.#listsTimer ??= setTimeout(() => this.#showLists());
        },
      );
    }
    visit.own(() => clearTimeout(this.#listsTimer));
    const countUnreadable = () => this.sections.value.flatMap(formFieldsOf).filter(isUnreadable).length;
    visit.own(computed(countUnreadable).subscribe(() => this.#judge()));
    const parked = parkedForm.take(visit.stateId);
    this.edits = new UserEdits(parked?.editsBegan);
    this.#effects = new ScriptEffects(owners, plan.childName, parked?.effects);
    if (parked?.running) void this.#refreshAfter(parked.running);
  }

  /** Rejects where the user has no access to the type, or the type no form. */
  static async load(visit: ScreenVisit, plan: FormPlan): Promise<RecordForm> {
    return new RecordForm(visit, plan, await FormLayouts.load(plan.request.objectName, plan.childName));
  }

  get #owner(): string {
    return findOwner(this.plan.request.objectName, this.plan.childName);
  }

  /** There is one from the first `edit` on. */
  get row(): model.Row {
    if (!this.#row) throw new Error('The form has no record yet');
    return this.#row;
  }

  /** A script may forbid to save the record as it is. */
  get isSaveDisabled(): ReadonlyObservable<boolean> {
    return this.#effects.isSaveDisabled;
  }

  /** Whether anything would be lost that the user has entered, a date included that could not be read. */
  get isUnsaved(): boolean {
    return this.edits.areIn(this.row) || this.sections.peek().flatMap(formFieldsOf).some(isUnreadable);
  }

  get childIndex(): number {
    return this.#childIndex;
  }

  /** What the fields write into: the record's values, or those of the item. */
  get values(): RecordValues {
    const { childName } = this.plan;
    if (!childName) return this.row.currentValues;
    const item = this.row.getChildRow(childName, this.#childIndex);
    if (!item) throw new Error(`There is no such item in ${childName}`);
    return item;
  }

  /** Opens the form for a record. Nobody else may change the row meanwhile. */
  edit(row: model.Row, childIndex = -1): void {
    this.#row = row;
    this.#childIndex = childIndex;
    this.refresh();
  }

  /** Leaves what scripts have made of the form for the one that the user comes back to, with the same record. */
  park(): void {
    this.#effects.collect();
    // What becomes of the record meanwhile is the user's doing.
    this.edits.begin(this.row);
    parkedForm.leave({ ...this.state, running: this.#scripts }, this.visit.stateId);
  }

  get state(): FormState {
    return { effects: this.#effects.state, editsBegan: this.edits.began };
  }

  /** Nobody comes back to it. */
  unpark(): void {
    parkedForm.take(this.visit.stateId);
  }

  /** To be called when something else than the form has changed the record, such as a picker or a script. */
  refresh(): void {
    const { childName, request, suggested, without = [] } = this.plan;
    const { row, values } = this;
    this.#keepSuggested(this.#effects.collect());
    // A company may have no form for what a record becomes by an edit. What the user has written is still to be saved.
    const sections = this.layouts.choose(row, childName ? values : undefined) ?? this.sections.peek();
    if (sections.length === 0) throw new Error(`No form of ${request.objectName} is for this record`);
    batch(() => {
      this.#giveUpOverwritten();
      const record = childName ? { currentValues: values } : row;
      const { lov } = state.store.getState();
      populateRowDataIntoEditTemplates(sections, record, lov, request.objectName, childName);
      for (const section of sections) {
        const { values: held } = this.#targetOf(section);
        handleAllDayFlag(request.objectName, formFieldsOf(section), held);
        for (const field of formFieldsOf(section)) {
          if (!field.props.touched.peek()) this.#origins.learn(field, held[field.name]);
        }
      }
      this.#effects.show(sections, (name) => Boolean(suggested?.[name]));
      for (const field of sections.flatMap(formFieldsOf)) if (without.includes(field.name)) field.hidden.value = true;
      this.sections.value = sections;
      this.#judge();
    });
    this.#fetchDependentLists();
  }

  /** Resolves when no script changes the record any more. */
  async settle(): Promise<void> {
    for (let scripts: unknown; scripts !== this.#scripts; ) {
      scripts = this.#scripts;
      await scripts;
    }
  }

  /** Shows what the server has now in all fields that nobody has touched. False when there is nothing to show. */
  takeNewer(newer: model.Row): boolean {
    // It may be from before a save that has failed.
    if (this.#isToBeComplete) return false;
    const touched = this.sections.peek().flatMap((section) => {
      const fields = formFieldsOf(section).filter(({ props }) => props.touched.peek());
      return isInline(section) && fields.length > 0 ? section.child.name : fields.map(({ name }) => name);
    });
    if (!takeNewerAnswer(this.row, newer, touched)) return false;
    this.refresh();
    return true;
  }

  /** Takes a new value from an input. */
  change({ name, value, userActionUpdate, child, doNotvalidate }: FieldChange): void {
    // The program has put it there, and so the record has it.
    if (userActionUpdate === false) return;
    const { request, childName } = this.plan;
    logGesture(Constants.EDIT_FORM_FIELD, request.objectName, { FIELD: name, childObjectName: childName });
    this.edits.begin(this.row);
    const inline = this.sections.peek().find((section) => isInline(section) && section.child === child);
    const field = this.findField(name, inline);
    const target = this.#targetOf(inline, true);
    const path = pathIn(target, name);
    const type = this.row.getDefinition().typeDefinition.getAttribute(path)?.type;
    const before = target.values[name];
    const converted = toRecordValue(value, type, before);
    const restored = field ? this.#origins.restore(field, converted) : converted;
    const next = isEmpty(restored) && isEmpty(before) ? before : restored;
    const isChanged = !Object.is(before, next);
    const written = isChanged ? handleEditEvents(request.objectName, name, next, target.values) : {};
    Object.assign(target.values, written);
    if (field) this.#written.set(field, target.values[name]);
    if (isChanged && field?.hasScripts) this.#runScripts(path, target.index);
    const isLaidOut = this.layouts.choose(this.row, childName ? this.values : undefined) === this.sections.peek();
    if (!isLaidOut || Object.keys(written).length > 1) this.refresh();
    else if (!doNotvalidate || this.#isToBeComplete) this.#judge();
    if (isChanged && field?.isParentLov) {
      this.#fetchDependentLists();
      this.#showLists();
    }
  }

  /** Takes a new part of an address. Lists show the address as a whole, which is kept beside its parts. */
  changeAddress({ changedItem, addressFields }: AddressChange): void {
    const { values } = this;
    Object.assign(values, joinAddress(addressFields, { ...values, [changedItem.name]: changedItem.value }));
    this.change({ ...changedItem, doNotvalidate: true });
  }

  /** Judges all fields, and from then on shows each that is missing. True when the record can be saved. */
  async check(): Promise<boolean> {
    await this.#scripts;
    this.#isToBeComplete = true;
    this.#trim();
    this.#judge();
    return this.faults.peek() === 0 && !this.isSaveDisabled.peek();
  }

  /** In a section of its own, or anywhere in the form. */
  findField(name: string, inline?: FieldSetTemplate): FormField | undefined {
    const sections = inline ? [inline] : this.sections.peek().filter((section) => !isInline(section));
    return sections.flatMap(formFieldsOf).find((field) => field.name === name);
  }

  #keepSuggested(scripted: readonly string[]): void {
    for (const name of scripted) {
      const field = this.findField(name);
      if (!field || !this.plan.suggested?.[name]) continue;
      this.values[name] = this.#written.has(field) ? this.#written.get(field) : this.#origins.heldBy(field);
    }
  }

  /** A script or a picker has the last word on a field that the user had changed before. */
  #giveUpOverwritten(): void {
    for (const section of this.sections.peek()) {
      const { values } = this.#targetOf(section);
      for (const field of formFieldsOf(section)) {
        if (!this.#written.has(field) || Object.is(this.#written.get(field), values[field.name])) continue;
        this.#written.delete(field);
        field.props.touched.value = false;
      }
    }
  }

  #targetOf(section: FieldSetTemplate | undefined, isToBeThere = false): Target {
    const { childName } = this.plan;
    if (!section || !isInline(section)) return { values: this.values, childName, index: this.#childIndex };
    const { name, itemKey } = section.child;
    const key = unwrap(itemKey?.value);
    const items = itemsOf(this.row.currentValues, name);
    let index = items.findIndex((item) => itemKey && key !== undefined && item[itemKey.name] === key);
    if (index < 0 && isToBeThere) {
      index = this.row.addNewChildRow(name);
      if (itemKey?.value) itemKey.value.value = this.row.getChildRow(name, index)?.[itemKey.name];
    }
    return { values: this.row.getChildRow(name, index) ?? {}, childName: name, index };
  }

  #judge(): void {
    const isLenient = (this.row.isNewRow() || this.plan.isNewItem === true) && !this.#isToBeComplete;
    let faults = 0;
    batch(() => {
      for (const section of this.sections.peek()) {
        const { values, index, childName } = this.#targetOf(section);
        const type = childName ?? this.plan.request.objectName;
        // An item that nobody has begun is not missing.
        const isBegun = childName === undefined || (index >= 0 && !(isInline(section) && section.child.hidden.peek()));
        for (const field of formFieldsOf(section)) {
          const { valid, invalidMessage } = field.props;
          // Its input says what is wrong. Saved now, the record would keep the value before.
          if (isUnreadable(field)) {
            valid.value = false;
            invalidMessage.value = '';
            faults++;
            continue;
          }
          const fault =
            isBegun && !field.hidden.peek()
              ? (validateField(field, values, this.plan) ?? validateTimes(type, field, values))
              : undefined;
          // A field that is touched may hold a text that the form is yet to hear of.
          const isShown = fault && !(isLenient && !this.#written.has(field) && isLeftEmpty(field, values));
          valid.value = !isShown;
          invalidMessage.value = isShown ? say(fault) : '';
          if (isShown) faults++;
        }
      }
      this.faults.value = faults;
    });
  }

  /** Blanks around a text that the user has written are none of it. While they write, they may be. */
  #trim(): void {
    // What was written before the user went to a picker is new to this form, but not to the record.
    const changes = this.row.getChanges();
    for (const section of this.sections.peek()) {
      const { values, index } = this.#targetOf(section);
      for (const field of formFieldsOf(section)) {
        const value = values[field.name];
        const isWritten = this.#written.has(field) || (index < 0 && Object.hasOwn(changes, field.name));
        const isTrimmed = field.mandatory.peek() || oneLineKinds.includes(field.rawDisplayType);
        if (!isWritten || typeof value !== 'string' || !isTrimmed) continue;
        values[field.name] = value.trim();
        this.#written.set(field, values[field.name]);
      }
    }
  }

  /** Runs the company's scripts for an event of the page. */
  runPageScripts(...events: readonly PageEvent[]): Promise<void> {
    const { visit, plan, row, childIndex } = this;
    const request = {
      objectName: this.#owner,
      row,
      ...(plan.childName && { childName: plan.childName, childIndex }),
    };
    const run = async () => {
      await this.#scripts;
      for (const event of events) await state.store.dispatch(actions.onPageEvent(visit.stateId, event, request));
    };
    return this.#refreshAfter(run());
  }

  /** Runs the scripts of fields that something else than their inputs has changed. */
  runScriptsOf(names: readonly string[]): void {
    const target = this.#targetOf(undefined);
    for (const name of names)
      if (this.findField(name)?.hasScripts) this.#runScripts(pathIn(target, name), target.index);
  }

  #runScripts(path: string, index: number): void {
    const { request, childName } = this.plan;
    const scripted = { ...request, objectName: findChangeOwner(request.objectName, path, childName) };
    const change = actions.fieldValueChange(this.visit.stateId, scripted, path, this.row, index);
    void this.#refreshAfter(Promise.all([this.#scripts, state.store.dispatch(change)]));
  }

  #refreshAfter(scripts: Promise<unknown>): Promise<void> {
    const shown = scripts.then(() => {
      if (this.#row && !this.visit.isOver) this.refresh();
    });
    this.#scripts = shown;
    return shown;
  }

  /** The record, a picker and scripts change what can be chosen, as the user does. */
  #fetchDependentLists(): void {
    const objectName = this.#owner;
    for (const section of this.sections.peek()) {
      const { values, childName, index: childIndex } = this.#targetOf(section);
      const owner = { objectName, row: this.row, ...(childName && { childName, childIndex }) };
      fetchDependentLists(owner, formFieldsOf(section), values);
    }
  }

  #showLists(): void {
    this.#listsTimer = undefined;
    if (!this.#row) return;
    const objectType = this.plan.request.objectName;
    const lovs = new ListsOfValues(slicesOf(state.store.getState().lov, objectType));
    batch(() => {
      for (const section of this.sections.peek()) {
        const { values, childName } = this.#targetOf(section);
        for (const field of formFieldsOf(section)) {
          if (field.isLov) offerChoices(field, { objectType, values, lovs, childName });
        }
      }
    });
  }
}
