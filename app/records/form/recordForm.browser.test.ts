import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { actions, type model, scripting, services, state } from 'vkcore';
import { AppScriptsProvider } from '../../common/appScriptsProvider.ts';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import { sampleRecord } from '../../common/sampleRecord.testing.ts';
import { FormLayouts } from '../../layout/formLayouts.ts';
import { ScreenVisit } from '../screenVisit.ts';
import { RecordForm } from './recordForm.ts';

useOfflineApp();
let visit: ScreenVisit;

beforeEach(() => {
  scripting.ScriptingMetaDataProvider.setAppScriptsProvider(AppScriptsProvider);
  const privileges = ['accounts', 'opportunities'].map((name) => `${name}.get`);
  services.AccessControlProvider.getInstance().setUserAccess({ privileges });
  visit = new ScreenVisit('edit-1');
});

afterEach(() => visit.end());

async function open(objectName: string, row: model.Row): Promise<RecordForm> {
  const form = await RecordForm.load(visit, { request: { objectName } });
  form.edit(row);
  return form;
}

/** As an input does when the user writes. */
function write(form: RecordForm, name: string, value: unknown): void {
  const field = form.findField(name);
  if (field) {
    field.value.value = value;
    field.props.touched.value = true;
  }
  form.change({ name, value, userActionUpdate: true });
}

const saved = async (objectName: string, values: Readonly<Record<string, unknown>>) => {
  const row = await sampleRecord(objectName, values);
  row.setIsNewRow(false);
  row.createSnapshot(true);
  return row;
};

const messageOf = (form: RecordForm, name: string) => form.findField(name)?.props.invalidMessage.peek();

describe('a form for a record', () => {
  it('changes nothing that nobody touches, and nothing that is taken back', async () => {
    const values = { PartyId: 7, OrganizationName: ' Cold  ', EmployeesTotal: 12, URL: null, CreditLimit: '0100' };
    const row = await saved('accounts', values);
    const form = await open('accounts', row);
    form.change({ name: 'EmployeesTotal', value: '12', userActionUpdate: false });
    write(form, 'EmployeesTotal', '13');
    expect(row.get('EmployeesTotal')).toBe(13);
    write(form, 'EmployeesTotal', '12');
    write(form, 'URL', '');
    expect(await form.check()).toBe(true);
    expect(row.currentValues).toEqual(values);
    expect(row.getChanges()).toEqual({});
  });

  it('holds a missing value against a new record only when that is saved', async () => {
    const form = await open('accounts', await sampleRecord('accounts', {}));
    // The user has begun to write a name, which the form learns a little later.
    const name = form.findField('OrganizationName');
    if (name) name.props.touched.value = true;
    write(form, 'City', 'Cork');
    expect([name?.value.peek(), form.faults.peek()]).toEqual([undefined, 0]);
    expect(await form.check()).toBe(false);
    expect([form.faults.peek(), messageOf(form, 'OrganizationName')]).toEqual([1, 'Fill this in']);
    write(form, 'OrganizationName', ' Harbour Ice ');
    expect(form.faults.peek()).toBe(0);
    write(form, 'EmailAddress', 'ann@');
    expect(await form.check()).toBe(false);
    write(form, 'EmailAddress', 'ann@example.com ');
    expect(await form.check()).toBe(true);
    expect(['OrganizationName', 'EmailAddress'].map((name) => form.row.get(name))).toEqual([
      'Harbour Ice',
      'ann@example.com',
    ]);
  });

  it('takes the blanks off a name also when the user has been to a picker since they wrote it', async () => {
    const row = await sampleRecord('accounts', {});
    write(await open('accounts', row), 'OrganizationName', 'Harbour Ice ');
    expect(await (await open('accounts', row)).check()).toBe(true);
    expect(row.get('OrganizationName')).toBe('Harbour Ice');
  });

  it('is not saved while a field shows a date that could not be read', async () => {
    const row = await saved('opportunities', { OptyId: 7, Name: 'Cold room', StatusCode: 'OPEN' });
    const form = await open('opportunities', row);
    const date = form.findField('EffectiveDate');
    if (date) date.props.unreadable.value = true;
    form.refresh();
    expect([form.faults.peek(), date?.props.valid.peek(), await form.check()]).toEqual([1, false, false]);
    expect(form.isUnsaved).toBe(true);
    if (date) date.props.unreadable.value = false;
    expect(form.isUnsaved).toBe(false);
    expect([form.faults.peek(), await form.check()]).toEqual([0, true]);
  });

  it('does not begin with complaints about a new item of a record that exists', async () => {
    const row = await saved('opportunities', { OptyId: 7, Name: 'Cold room' });
    const childName = 'ChildRevenue';
    const form = await RecordForm.load(visit, { request: { objectName: 'opportunities' }, childName, isNewItem: true });
    form.edit(row, row.addNewChildRow(childName));
    expect(form.faults.peek()).toBe(0);
    expect(await form.check()).toBe(false);
  });

  it('stays as it is when the company has no other for what a script makes of the record', async () => {
    const row = await saved('opportunities', { OptyId: 7, Name: 'Cold room', StatusCode: 'OPEN', WinProb: 10 });
    const form = await open('opportunities', row);
    const sections = form.sections.peek();
    vi.spyOn(FormLayouts.prototype, 'choose').mockReturnValue(undefined);
    write(form, 'SalesStage', 'PROPOSAL');
    expect(await form.check()).toBe(true);
    expect([form.sections.peek(), form.row.get('SalesStage')]).toEqual([sections, 'PROPOSAL']);
  });

  it('shows what scripts make of a change, and waits for them before it is saved', async () => {
    const row = await saved('opportunities', { OptyId: 7, Name: 'Cold room', StatusCode: 'OPEN', WinProb: 10 });
    const form = await open('opportunities', row);
    write(form, 'WinProb', 30);
    write(form, 'SalesStage', 'PROPOSAL');
    expect(await form.check()).toBe(true);
    expect([form.row.get('WinProb'), form.findField('WinProb')?.value.peek()]).toEqual([60, 60]);
  });

  it('asks for the part of a list that belongs to what the record has, and offers it', async () => {
    const row = await saved('opportunities', { OptyId: 7, Name: 'Cold room', StatusCode: 'LOST' });
    state.store.dispatch(actions.fetchLovSuccess('opportunities', 'StatusCode', [], '', ''));
    const form = await open('opportunities', row);
    await vi.waitUntil(() => state.store.getState().lov.opportunities?.ReasonWonLostCode_LOST?.isLoading === false);
    const codes = () => form.findField('ReasonWonLostCode')?.lovData?.peek();
    const lost = [{ LookupCode: 'RIVAL', Meaning: 'A rival' }];
    state.store.dispatch(
      actions.fetchLovSuccess('opportunities', 'ReasonWonLostCode', lost, '', '', { objectName: '' }, 'LOST'),
    );
    await vi.waitUntil(() => codes()?.length);
    expect(codes()).toEqual(lost);
  });
});
