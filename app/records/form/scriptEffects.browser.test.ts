/*
 * Runs small scripts against record forms and checks what they leave behind: mandatory, read-only
 * and hidden fields, a disabled save, and values. Each test first registers its script with
 * `provideScript`, then lets `open` load a form for the current `visit`. The hooks create this
 * visit before each test and end it afterwards. Scripts run asynchronously, so the tests read
 * their effects only after awaiting a step such as `check` or `runPageScripts`.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { actions, type model, scripting, services, state } from 'vkcore';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import { sampleRecord } from '../../common/sampleRecord.testing.ts';
import { ScreenVisit } from '../screenVisit.ts';
import { type FormOptions, RecordForm } from './recordForm.ts';

useOfflineApp();
let visit: ScreenVisit;

beforeEach(() => {
  // Covers both types that the tests request forms for.
  services.AccessControlProvider.getInstance().setUserAccess({ privileges: ['opportunities.get', 'wrapUps.get'] });
  visit = new ScreenVisit('edit-1');
});

afterEach(() => visit.end());

/**
 * Registers one active script for one event. The event refers to the content by `scriptId`, so
 * both must use the same one. If `child` is undefined, the spread adds no property.
 */
function provideScript(event: string, content: string, child?: string, resource = 'opportunities'): void {
  const entry = { scriptId: 'sample', active: true, isStandard: true };
  const events = [{ resource, event, scripts: [entry], ...(child && { child }) }];
  const getAppScripts = async () => ({ scripts: [{ scriptId: 'sample', content }], events });
  scripting.ScriptingMetaDataProvider.setAppScriptsProvider({ getAppScripts });
}

/**
 * `options` are spread last, so a `request` in them replaces the default one as a whole. With a
 * `childIndex` of -1, the record itself is edited, not one of its items.
 */
async function open(row: model.Row, options: Partial<FormOptions> = {}, childIndex = -1): Promise<RecordForm> {
  const form = await RecordForm.load(visit, { request: { objectName: 'opportunities' }, ...options });
  form.edit(row, childIndex);
  return form;
}

const deal = (values: Readonly<Record<string, unknown>> = {}) =>
  sampleRecord('opportunities', { OptyId: 7, Name: 'Cold room', StatusCode: 'OPEN', ...values });

/**
 * `isAccountLocked` is the only entry that isn't unwrapped, so it has to be compared with an
 * object that has a `value`.
 */
function readFields(form: RecordForm) {
  const products = form.sections
    .peek()
    .find((section) => section.kind === 'child' && section.child.name === 'ChildRevenue');
  return {
    isCommentRequired: form.findField('Comments')?.mandatory.peek(),
    isStageLocked: form.findField('SalesStage')?.readonly.peek(),
    isAccountLocked: form.findField('TargetPartyName')?.selectorReadOnly,
    areProductsHidden: products?.kind === 'child' && products.child.hidden.peek(),
    isSaveDisabled: form.isSaveDisabled.peek(),
  };
}

it('keeps the effects of scripts on a form while the user picks something for the record', async () => {
  // No field is named `TargetPartyId`, since that is the key which the selector `TargetPartyName`
  // writes. `changeFields` therefore locks the selector by its mapping. `ChildRevenue` is a
  // collection, so `show` hides the whole section.
  provideScript(
    'onFieldValueChange',
    `row.setColumnMandatory('Comments', true);
     row.setColumnUpdatable('SalesStage', false);
     row.setColumnUpdatable('TargetPartyId', false);
     row.setColumnVisible('ChildRevenue', false);
     row.disableAction('Save', true);`,
  );
  const form = await open(await deal());
  form.change({ name: 'StatusCode', value: 'WON' });
  expect(await form.check()).toBe(false);
  const scripted = readFields(form);
  expect(scripted).toMatchObject({
    isCommentRequired: true,
    isStageLocked: true,
    isAccountLocked: { value: true },
    areProductsHidden: true,
    isSaveDisabled: true,
  });
  // The form is parked before its visit ends, and the next visit has the same id. That lets the
  // next form continue with the effects.
  form.park();
  visit.end();
  visit = new ScreenVisit('edit-1');
  const reopenedForm = await open(form.row);
  // No field has changed since reopening, so the effects must come from the parked form and not
  // from another run of the script.
  expect(readFields(reopenedForm)).toEqual(scripted);
  expect(await reopenedForm.check()).toBe(false);
  visit.end();
  // A visit with another id and a fresh record must begin without the earlier effects.
  visit = new ScreenVisit('edit-2');
  expect(readFields(await open(await deal()))).toMatchObject({ isCommentRequired: false, isSaveDisabled: false });
});

it('prevents scripts from changing a field that a suggestion has filled', async () => {
  provideScript(
    'onLoad',
    `for (const name of ['Comments', 'Name']) {
       row.setColumn(name, 'Scripted');
       row.setColumnUpdatable(name, false);
     }`,
  );
  const form = await open(await deal({ Comments: 'Call Ann' }), {
    suggestedValues: { Comments: 'Call Ann', Name: '' },
  });
  await form.runPageScripts('onLoad');
  const fields = ['Comments', 'Name'].map((name) => form.findField(name));
  // The suggested text protects Comments from both calls of the script, so the field also stays
  // editable. Name takes the script's value and lock, although it is listed in `suggestedValues`.
  expect(fields.map((field) => [field?.value.peek(), field?.readonly.peek()])).toEqual([
    ['Call Ann', false],
    ['Scripted', true],
  ]);
  // Scripts write values to the record, so the suggestion must survive there and not just in the
  // field.
  expect(form.row.get('Comments')).toBe('Call Ann');
});

it('runs scripts for input from another form without replacing it', async () => {
  provideScript('onFieldValueChange', `row.setColumn('WinProb', 80); row.setColumn('Comments', 'Follow up');`);
  const form = await open(await deal({ StatusCode: 'WON', WinProb: 55 }));
  // The script sets WinProb to 80, but the input has supplied that field, so 55 stays. Comments
  // isn't in `names` and takes the script's text.
  await form.runScriptsOfInput({ names: ['StatusCode', 'WinProb'], items: [] });
  expect([form.row.get('WinProb'), form.findField('Comments')?.value.peek()]).toEqual([55, 'Follow up']);
});

it("applies the effects of an item's scripts to the form of that item", async () => {
  provideScript(
    'onFieldValueChange',
    `childRow.setColumnVisible('UnitPrice', false);
    childRow.disableAction('Save', true);`,
    'ChildRevenue',
  );
  const row = await deal();
  // The item is added while the arguments are evaluated, so the row contains it before `open`
  // runs. Because of `childName`, `collect` looks for the save action under
  // `opportunities_ChildRevenue`, and shortens a path such as `ChildRevenue.UnitPrice` to the name
  // that the item's form uses.
  const form = await open(row, { childName: 'ChildRevenue' }, row.addNewChildRow('ChildRevenue'));
  form.change({ name: 'Quantity', value: '3' });
  expect(await form.check()).toBe(false);
  expect([form.findField('UnitPrice')?.hidden.peek(), form.isSaveDisabled.peek()]).toEqual([true, true]);
});

it('applies the effects of wrap-up scripts to the shared form of a wrap-up and its interaction', async () => {
  provideScript(
    'onCreate',
    `row.setColumnMandatory('CallNotes', true); row.disableAction('Save', true);`,
    '',
    'wrapUps',
  );
  // The wrap-up is created before there is a form, so the effects of `onCreate` have to wait in
  // the store until the form collects them.
  await state.store.dispatch(actions.fetchNewRow('edit-1-wrapup-create', { objectName: 'wrapUps' }));
  // The row is an interaction while the request names wrap-ups. The form must accept effects that
  // are stored for the type of the request.
  const form = await open(await sampleRecord('interactions', {}), { request: { objectName: 'wrapUps' } });
  expect([form.findField('CallNotes')?.mandatory.peek(), form.isSaveDisabled.peek()]).toEqual([true, true]);
});
