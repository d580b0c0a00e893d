/*
 * Shows the edit form of each record type with demo data, in a state of choice. The type and the
 * state are kept together, and choosing either one loads the row and the layout again, fills the
 * layout and applies the state to its fields. States therefore never pile up on the same fields.
 * Events of the form are written to the output.
 */
import { createDemoData } from 'definition';
import type { InputFormElement } from '../../kestrix-composites/kx-vkm/input-form/index.ts';
import type { FormField } from '../../layout/layoutField.ts';
import { getLayout, ViewTypes } from '../../layout/viewConstructor.ts';
import { isFormField, populateRowDataIntoEditTemplates } from '../../templates/fill/fillForm.ts';
import type { Values } from '../../templates/record.ts';
import { fieldsOf } from '../../templates/templateItem.ts';
import { asSampleUser, sampleRow } from '../cards/samples/sampleItems.ts';
import { longText } from '../cards/samples/sampleRows.ts';
import { choice } from '../choice.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import { keepFocus, replaceContent } from '../replaceContent.ts';
import '../../kestrix-composites/kx-vkm/input-form/index.ts';
import './records.css';

const types = ['opportunities', 'accounts', 'contacts', 'leads', 'tasks', 'appointments'] as const;

/** Functions that put a field into a state, by the state's label. */
const states: Readonly<Record<string, (field: FormField) => void>> = {
  // Filled and New do nothing to the fields. They are listed for their labels; show makes the
  // difference by passing an empty record for New.
  Filled: () => {},
  New: () => {},
  'Read-only': (field) => {
    // One flag is an observable and is written through its value, the other is a plain property.
    field.readonly.value = true;
    field.selectorReadOnly = true;
  },
  Invalid: ({ props }) => {
    props.valid.value = false;
    props.invalidMessage.value = 'Choose today or a later date';
  },
  'Long texts': (field) => {
    // Each label grows, but just text fields that hold a string get the long value. Dates, choices
    // and empty fields keep theirs.
    Object.assign(field, { label: `${field.label} ${longText}` });
    if (typeof field.value.peek() === 'string' && field.displayType.peek() === 'text') field.value.value = longText;
  },
};

const fieldsFor = (objectType: string, values: Values): Promise<readonly FormField[]> =>
  asSampleUser(async () => {
    const row = await sampleRow(objectType, values);
    const layout = await getLayout(objectType, ViewTypes.EDIT, row);
    // Without a list of sections the result is an empty form, not an error.
    const sections = Array.isArray(layout) ? layout : [];
    const { lookups } = createDemoData({ accounts: 1 });
    // Gives each field name the same lookups, so that whichever fields need a list find one under
    // their name.
    const lists = Object.fromEntries(sections.flatMap(fieldsOf).map(({ name }) => [name, { data: lookups }]));
    // Fills the sections in place, so the fields must be collected from them afterwards.
    populateRowDataIntoEditTemplates(sections, row, { [objectType]: lists }, objectType);
    return sections.flatMap(fieldsOf).filter(isFormField);
  });

/**
 * Tasks and appointments are both stored among the activities and differ by this code. Other types
 * have no entry and are found under their own name.
 */
const activityCodes: Readonly<Record<string, string | undefined>> = { tasks: 'TASK', appointments: 'APPOINTMENT' };

function firstRecord(objectType: string): Values {
  const data = createDemoData({ accounts: 1 });
  const code = activityCodes[objectType];
  const all = code ? data.activities?.filter((record) => record.ActivityFunctionCode === code) : data[objectType];
  // A type without any record gives an empty one, which looks like the state New.
  return all?.[0] ?? {};
}

export const piece: Piece = {
  title: 'Records',
  render(host) {
    const output = make('output', {});
    const stage = make('div', { className: 'workbench-record-form' });
    const chosen = { type: 'opportunities', state: 'Filled' };
    const show = async () => {
      const fields = await fieldsFor(chosen.type, chosen.state === 'New' ? {} : firstRecord(chosen.type));
      // Done before the form is created, so that it starts with fields already in their state.
      for (const field of fields) states[chosen.state]?.(field);
      const form: InputFormElement = make('kx-vkm-input-form', { items: fields });
      for (const type of ['formItemValueChange', 'launchPicker']) {
        form.addEventListener(type, (event) => {
          if (event instanceof CustomEvent) output.value = `${type} ${JSON.stringify(event.detail)}`;
        });
      }
      keepFocus(stage, () => replaceContent(stage, form));
    };
    // Returns a handler for one member and leaves the other as it was, so a new type keeps the
    // chosen state.
    const choose = (member: keyof typeof chosen) => (value: string) => {
      chosen[member] = value;
      void show();
    };
    host.append(choice(types, choose('type')), choice(Object.keys(states), choose('state')), stage, output);
    // Passes on the promise, so the caller can wait until the first form is in place.
    return show();
  },
};
