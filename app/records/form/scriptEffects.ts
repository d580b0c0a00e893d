import { Observable, observable } from 'kxs/kxobservable';
import { actions, state } from 'vkcore';
import type { FormField } from '../../layout/layoutField.ts';
import type { FieldSetTemplate } from '../../layout/layoutTemplate.ts';
import { formFieldsOf, isInline } from './formSections.ts';

type Properties = Omit<state.FieldUpdate, 'value'>;

function setReadOnly({ selectorReadOnly }: FormField, isReadOnly: boolean): void {
  if (selectorReadOnly instanceof Observable) selectorReadOnly.value = isReadOnly;
}

function applyToField(field: FormField, { mandatory, visible, displayType, updatable }: Properties): void {
  if (mandatory !== undefined) field.mandatory.value = mandatory;
  if (visible !== undefined) field.hidden.value = visible === false;
  if (displayType !== undefined) {
    field.rawDisplayType = displayType;
    field.displayType.value = displayType;
  }
  if (updatable === undefined) return;
  field.readonly.value = !updatable;
  if (field.displayType.peek() === 'selector') setReadOnly(field, !updatable);
}

/**
 * Finds fields by name, or by a path such as "Address.City" if they belong to a child collection that is edited in the
 * same form.
 */
function findFields(sections: readonly FieldSetTemplate[], path: string): readonly FormField[] {
  const [name, childField] = path.split('.');
  const searchedSections = sections.filter((section) =>
    childField === undefined ? !isInline(section) : isInline(section) && section.child.name === name,
  );
  return searchedSections.flatMap(formFieldsOf).filter((field) => field.name === (childField ?? name));
}

const isOfChildren = (section: FieldSetTemplate) => section.kind === 'child' || section.kind === 'inlineChild';

function changeFields(sections: readonly FieldSetTemplate[], path: string, properties: Properties): void {
  const { updatable } = properties;
  const fields = findFields(sections, path);
  if (fields.length > 0) {
    for (const field of fields) applyToField(field, properties);
  } else if (updatable !== undefined) {
    // `path` may be the key that a selector writes. The selector itself is named after the text that it displays.
    const writesPath = ({ props }: FormField) => props.fieldMapping?.[0]?.sourceKey === path;
    for (const selector of sections.flatMap(formFieldsOf).filter(writesPath)) setReadOnly(selector, !updatable);
  }
}

export interface EffectsState {
  readonly isSaveDisabled: boolean;
  readonly properties: readonly (readonly [path: string, properties: Properties])[];
}

/**
 * Effects of the company's scripts on a form: which fields are visible, mandatory or read-only, and whether the form
 * can be saved. Values that scripts have set are in the record instead. The effects are kept while the user leaves the
 * form to pick or create something for the record.
 */
export class ScriptEffects {
  readonly isSaveDisabled = observable(false);
  readonly #properties: Map<string, Properties>;

  constructor(
    /** Types whose scripts run for the form. */
    private readonly owners: readonly string[],
    private readonly childName: string | undefined,
    { isSaveDisabled, properties }: EffectsState = { isSaveDisabled: false, properties: [] },
  ) {
    this.isSaveDisabled.value = isSaveDisabled;
    this.#properties = new Map(properties);
  }

  /** Pass this to the next form's `ScriptEffects` to continue with the same effects. */
  get state(): EffectsState {
    return { isSaveDisabled: this.isSaveDisabled.peek(), properties: [...this.#properties] };
  }

  /**
   * Collects the effects of scripts since the last call. Returns the names of the fields whose values the scripts have
   * set.
   */
  collect(): readonly string[] {
    const { owners, childName } = this;
    const { fieldUpdates, actionUpdates } = state.store.getState().scripts;
    if (!fieldUpdates && !actionUpdates) return [];
    const namesWithValue: string[] = [];
    for (const [key, { data }] of Object.entries(fieldUpdates ?? {})) {
      if (!owners.some((owner) => key === owner || key.startsWith(`${owner}_`))) continue;
      for (const [path, { value, ...properties }] of Object.entries(data?.fields ?? {})) {
        const name = (childName && path.split('.')[1]) || path;
        this.#properties.set(name, { ...this.#properties.get(name), ...properties });
        if (value !== undefined) namesWithValue.push(name);
      }
    }
    for (const owner of owners) {
      const saveAction = actionUpdates?.[childName ? `${owner}_${childName}` : owner]?.Save;
      if (saveAction) this.isSaveDisabled.value = saveAction.disable;
    }
    state.store.dispatch(actions.resetScriptState());
    return namesWithValue;
  }

  /** Applies all effects to a filled form. Fields with a suggested value stay unchanged. */
  show(sections: readonly FieldSetTemplate[], isSuggested: (name: string) => boolean): void {
    for (const [path, properties] of this.#properties) {
      const { visible } = properties;
      const collection = sections.filter(isOfChildren).find(({ child }) => child.name === path);
      if (!collection) {
        if (!isSuggested(path)) changeFields(sections, path, properties);
      } else if (visible !== undefined) collection.child.hidden.value = visible === false;
    }
  }
}
