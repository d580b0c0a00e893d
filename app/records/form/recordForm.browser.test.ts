/*
 * Runs `RecordForm` in a browser against sample records, and checks what ends up in the row, in
 * the fields and in the error count. Tests open a form with `open`, imitate input with
 * `typeValue`, and then often await `check` or `settle`, because the scripts of fields run
 * asynchronously. The forms of one test share the `visit` that is created before it. This is how
 * the state of a parked form reaches the next form for the same row.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { cdp } from 'vitest/browser';
import { actions, type model, scripting, services, state } from 'vkcore';
import { AppScriptsProvider } from '../../common/appScriptsProvider.ts';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import { sampleRecord } from '../../common/sampleRecord.testing.ts';
import { FormLayouts } from '../../layout/formLayouts.ts';
import { ScreenVisit } from '../screenVisit.ts';
import { adaptTimes } from './colleagueChanges.ts';
import { type FieldChange, RecordForm } from './recordForm.ts';

useOfflineApp();
let visit: ScreenVisit;

beforeEach(() => {
  scripting.ScriptingMetaDataProvider.setAppScriptsProvider(AppScriptsProvider);
  const privileges = ['accounts', 'activities', 'opportunities'].map((name) => `${name}.get`);
  // Must be set before a test calls `open`, because loading a form rejects without access to its
  // type.
  services.AccessControlProvider.getInstance().setUserAccess({ privileges });
  visit = new ScreenVisit('edit-1');
});

// Stops what the form has registered with the visit, such as its validation and its timer for
// lists of values. Scripts that finish later no longer refresh the form.
afterEach(() => visit.end());

/**
 * Loading takes any state that was parked under the visit's ID, and `edit` restores it once the
 * fields exist. A second call after `park` therefore acts like the user's return from a picker.
 */
async function open(objectName: string, row: model.Row): Promise<RecordForm> {
  const form = await RecordForm.load(visit, { request: { objectName } });
  form.edit(row);
  return form;
}

/** Changes a field like an input does when the user types. */
function typeValue(form: RecordForm, name: string, value: unknown, more?: Partial<FieldChange>): void {
  // `change` doesn't set these two itself. Without `touched`, the next refresh would remember the
  // typed value as the field's original one, and a merge could overwrite it.
  const field = form.findField(name);
  if (field) {
    field.value.value = value;
    field.props.touched.value = true;
  }
  form.change({ name, value, userActionUpdate: true, ...more });
}

/**
 * The form treats missing values of a new row more leniently, so the flag must be cleared. The
 * snapshot is the baseline against which later changes are found.
 */
const createSavedRecord = async (objectName: string, values: Readonly<Record<string, unknown>>) => {
  const row = await sampleRecord(objectName, values);
  row.setIsNewRow(false);
  row.createSnapshot(true);
  return row;
};

const messageOf = (form: RecordForm, name: string) => form.findField(name)?.props.invalidMessage.peek();

describe('a form for a record', () => {
  it("keeps the original values of fields that the user doesn't change, or changes back", async () => {
    // Trimming or converting these values would alter them: the name has extra spaces, and the
    // credit limit is a text with a leading zero. They must survive `check`, which trims only
    // fields that the user has written.
    const values = { PartyId: 7, OrganizationName: ' Cold  ', EmployeesTotal: 12, URL: null, CreditLimit: '0100' };
    const row = await createSavedRecord('accounts', values);
    const form = await open('accounts', row);
    // Ignored because of the flag. Otherwise, the row's number 12 could turn into a text.
    form.change({ name: 'EmployeesTotal', value: '12', userActionUpdate: false });
    typeValue(form, 'EmployeesTotal', '13');
    expect(row.get('EmployeesTotal')).toBe(13);
    typeValue(form, 'EmployeesTotal', '12');
    // An empty text and null both count as empty, so the row keeps its null and reports no change.
    typeValue(form, 'URL', '');
    expect(await form.check()).toBe(true);
    expect(row.currentValues).toEqual(values);
    expect(row.getChanges()).toEqual({});
  });

  it('reports a missing value of a new record only when the user saves it', async () => {
    const form = await open('accounts', await sampleRecord('accounts', {}));
    // The user has started to type a name, which the form receives a little later.
    const name = form.findField('OrganizationName');
    // Touched, but not yet passed to `change`. Validation goes by the values that the form has
    // received, so the change of the city must not report the name as missing.
    if (name) name.props.touched.value = true;
    typeValue(form, 'City', 'Cork');
    expect([name?.value.peek(), form.errorCount.peek()]).toEqual([undefined, 0]);
    expect(await form.check()).toBe(false);
    expect([form.errorCount.peek(), messageOf(form, 'OrganizationName')]).toEqual([1, 'This field is required']);
    // After the failed check, `change` validates with full reporting, so the error disappears
    // without another check.
    typeValue(form, 'OrganizationName', ' Harbour Ice ');
    expect(form.errorCount.peek()).toBe(0);
    typeValue(form, 'EmailAddress', 'ann@');
    expect(await form.check()).toBe(false);
    // The curly apostrophe and the space at the end are typical of phones. `check` removes both
    // before it validates, so the address passes.
    typeValue(form, 'EmailAddress', 'ann.o’brien@example.com ');
    expect(await form.check()).toBe(true);
    expect(['OrganizationName', 'EmailAddress'].map((name) => form.row.get(name))).toEqual([
      'Harbour Ice',
      "ann.o'brien@example.com",
    ]);
  });

  it('trims a name that the user typed before opening a picker', async () => {
    const row = await sampleRecord('accounts', {});
    const form = await open('accounts', row);
    typeValue(form, 'OrganizationName', 'Harbour Ice ');
    // Parking stores the typed text by its path. The next form finds the same text in the row,
    // treats it as the user's input again, and so trims it.
    form.park();
    expect(await (await open('accounts', row)).check()).toBe(true);
    expect(row.get('OrganizationName')).toBe('Harbour Ice');
  });

  it.each([
    ['start', 'ActivityStartDate', '11:00', ['11:00', '12:00']],
    ['end', 'ActivityEndDate', '12:00', ['15:00', '18:00']],
  ])(
    "keeps an appointment's times together if a colleague moves it while the user types the %s",
    async (_, name, time, expected) => {
      // A text without an offset is read as local time, so the expected hours hold in whichever
      // time zone the test runs.
      const at = (day: number, hours: string) => new Date(`2027-03-0${day}T${hours}`).toISOString();
      const createVisit = (day: number, from: string, to: string) =>
        createSavedRecord('appointments', {
          ActivityId: 7,
          Subject: 'Quay',
          ActivityStartDate: at(day, from),
          ActivityEndDate: at(day, to),
        });
      // The user sees 09:00 to 10:00 on day 1, while the server has 15:00 to 16:00 on day 2. A
      // typed start of 11:00 keeps the length of one hour, giving 11:00 to 12:00. A typed end of
      // 12:00 makes the visit three hours long, giving 15:00 to 18:00. Both results are on day 2.
      const form = await open('appointments', await createVisit(1, '09:00', '10:00'));
      const newer = await createVisit(2, '15:00', '16:00');
      const field = form.findField(name);
      if (field) field.props.touched.value = true;
      form.mergeNewer(newer);
      typeValue(form, name, at(1, time));
      // The first merge came before the typed value. It kept the old time of the touched field in
      // the snapshots too, so the same version still differs here.
      form.mergeNewer(newer);
      expect(adaptTimes(form, newer)).toBe(true);
      expect([form.row.get('ActivityStartDate'), form.row.get('ActivityEndDate')]).toEqual(
        expected.map((hours) => at(2, hours)),
      );
    },
  );

  it('keeps the end of an appointment that was entered before the start, even after a visit to a picker', async () => {
    // Hour 24 rolls over to midnight at the start of the next day.
    const at = (hour: number) => new Date(2027, 2, 1, hour).toISOString();
    const values = { ActivityId: 7, ActivityStartDate: at(13), ActivityEndDate: at(16) };
    const row = await createSavedRecord('appointments', values);
    const form = await open('appointments', row);
    // The user has typed "12:00".
    typeValue(form, 'ActivityEndDate', at(24), { isHalfOpen: true });
    form.park();
    const reopened = await open('appointments', row);
    // With a start at 13:00, "12:00" could only mean midnight. Once the start is 10:00, it means
    // noon, which requires that the parked state remembers the ambiguity. The next start, 9:00,
    // moves the end along to 11:00, so the length stays two hours.
    const times = [10, 9].map((hour) => {
      typeValue(reopened, 'ActivityStartDate', at(hour));
      return [row.get('ActivityStartDate'), row.get('ActivityEndDate')];
    });
    expect(times).toEqual([
      [at(10), at(12)],
      [at(9), at(11)],
    ]);
  });

  it.each([
    ['NOT_STARTED', true],
    ['COMPLETE', false],
  ])('plans the due date of a task with the status %s: %s', async (StatusCode, isPlanned) => {
    // The status is in the row before the form opens, so the flag must be right without any input.
    const form = await open('tasks', await createSavedRecord('tasks', { ActivityId: 7, Subject: 'Quay', StatusCode }));
    expect(form.findField('DueDate')?.isPlanned).toBe(isPlanned);
  });

  it('shows typed times in the new time zone after the phone has changed it', async () => {
    const travelTo = (timezoneId: string) => cdp().send('Emulation.setTimezoneOverride', { timezoneId });
    await travelTo('Etc/GMT');
    const form = await open('appointments', await sampleRecord('appointments', {}));
    const start = '2027-01-05T19:00:00.000Z';
    typeValue(form, 'ActivityStartDate', start);
    // The signs of these zone names are reversed: this one is two hours ahead of UTC, so 19:00 UTC
    // is shown as 21:00. The row must keep the same moment.
    await travelTo('Etc/GMT-2');
    form.refreshTimes();
    const shown = form.findField('ActivityStartDate')?.value.peek();
    await travelTo('');
    expect([shown, form.row.get('ActivityStartDate')]).toEqual([expect.stringMatching(/^2027-01-05T21:00/), start]);
  });

  it("can't be saved while a field displays an unreadable date", async () => {
    const row = await createSavedRecord('opportunities', { OptyId: 7, Name: 'Cold room', StatusCode: 'OPEN' });
    const form = await open('opportunities', row);
    const date = form.findField('EffectiveDate');
    // Imitates an input whose text can't be parsed. The row keeps its previous value, so nothing
    // but this text shows that input would be lost.
    if (date) date.props.unreadable.value = 'soon';
    form.refresh();
    expect([form.errorCount.peek(), date?.props.valid.peek(), await form.check()]).toEqual([1, false, false]);
    expect(form.isUnsaved).toBe(true);
    form.park();
    const returned = await open('opportunities', row);
    expect([returned.findField('EffectiveDate')?.props.unreadable.peek(), await returned.check()]).toEqual([
      'soon',
      false,
    ]);
    // No call to `change` or `refresh` is needed, because the form observes this text and
    // validates again when it changes.
    if (date) date.props.unreadable.value = '';
    expect(form.isUnsaved).toBe(false);
    expect([form.errorCount.peek(), await form.check()]).toEqual([0, true]);
  });

  it('initially shows no errors for a new item of an existing record', async () => {
    const row = await createSavedRecord('opportunities', { OptyId: 7, Name: 'Cold room' });
    const childName = 'ChildRevenue';
    // The row itself is already saved, so `isNewItem` is what keeps missing values of the item
    // quiet until `check`.
    const form = await RecordForm.load(visit, { request: { objectName: 'opportunities' }, childName, isNewItem: true });
    form.edit(row, row.addNewChildRow(childName));
    expect(form.errorCount.peek()).toBe(0);
    expect(await form.check()).toBe(false);
  });

  it('keeps its layout if a script changes the record so that no layout matches', async () => {
    const row = await createSavedRecord('opportunities', {
      OptyId: 7,
      Name: 'Cold room',
      StatusCode: 'OPEN',
      WinProb: 10,
    });
    const form = await open('opportunities', row);
    const sections = form.sections.peek();
    // Must come after opening, since a form that has no earlier sections to fall back on throws if
    // no layout matches.
    vi.spyOn(FormLayouts.prototype, 'choose').mockReturnValue(undefined);
    typeValue(form, 'SalesStage', 'PROPOSAL');
    expect(await form.check()).toBe(true);
    expect([form.sections.peek(), form.row.get('SalesStage')]).toEqual([sections, 'PROPOSAL']);
  });

  it('waits for scripts before saving, and shows their changes', async () => {
    const row = await createSavedRecord('opportunities', {
      OptyId: 7,
      Name: 'Cold room',
      StatusCode: 'OPEN',
      WinProb: 10,
    });
    const form = await open('opportunities', row);
    typeValue(form, 'SalesStage', 'PROPOSAL');
    // The change has only started the script. `check` waits for it and for the refresh that
    // follows, so both the row and the field have the new probability.
    expect(await form.check()).toBe(true);
    expect([form.row.get('WinProb'), form.findField('WinProb')?.value.peek()]).toEqual([60, 60]);
  });

  it('has nothing to save after the user has changed the stage or status of a deal, and changed it back', async () => {
    // The probability of 70 differs from the 60 that the script sets for this stage, as the
    // previous test shows. Changing the stage back must therefore restore the original value, not
    // just run the script again.
    const values = { StatusCode: 'OPEN', SalesStage: 'PROPOSAL', WinProb: 70, EffectiveDate: '2027-03-01' };
    const row = await createSavedRecord('opportunities', { OptyId: 7, Name: 'Cold room', ...values });
    const form = await open('opportunities', row);
    const changes = [
      ['SalesStage', 'NEGOTIATION'],
      ['SalesStage', 'PROPOSAL'],
      ['StatusCode', 'LOST'],
      ['StatusCode', 'OPEN'],
    ] as const;
    for (const [name, value] of changes) {
      typeValue(form, name, value);
      await form.settle();
      // The value is included so that a failure shows which step went wrong.
      expect([value, form.isUnsaved]).toEqual([value, values[name] !== value]);
    }
    expect(row.currentValues).toMatchObject(values);
  });

  it('has nothing to save after the user has moved an appointment, and moved it back', async () => {
    // The same moments as the typed ones below, but written with another offset notation. Moving
    // the appointment back must restore these exact texts, or the row would still count as
    // changed.
    const [start, end] = ['2027-03-01T09:00:00+00:00', '2027-03-01T10:00:00+00:00'];
    const values = { ActivityStartDate: start, ActivityEndDate: end };
    const form = await open('appointments', await createSavedRecord('appointments', { ActivityId: 7, ...values }));
    typeValue(form, 'ActivityStartDate', '2027-03-02T09:00:00.000Z');
    // The end follows the start by one day, so the appointment still lasts an hour.
    expect([form.isUnsaved, form.row.get('ActivityEndDate')]).toEqual([true, '2027-03-02T10:00:00.000Z']);
    typeValue(form, 'ActivityStartDate', '2027-03-01T09:00:00.000Z');
    expect([form.isUnsaved, form.row.currentValues]).toMatchObject([false, values]);
  });

  it('shows the texts of codes in its items as soon as the lists of values arrive', async () => {
    const row = await sampleRecord('accounts', { OrganizationName: 'Harbour Ice' });
    row.insertChildRow('Address', { Address1: '7 Quay Street', AddressType: 'OFFICE' });
    const form = await open('accounts', row);
    const [section] = form.sections.peek().flatMap((each) => (each.kind === 'child' ? [each] : []));
    const texts = () => JSON.stringify(section?.items?.peek());
    expect(texts()).toContain('"OFFICE"');
    const types = [{ LookupCode: 'OFFICE', Meaning: 'Office' }];
    // The form reacts to the store with a timer, which then fills the cards of the items again.
    // The text is therefore awaited instead of expected at once.
    state.store.dispatch(actions.fetchLovSuccess('accounts', 'Address.AddressType', types, '', ''));
    await vi.waitUntil(() => texts().includes('"Office"'));
  });

  it('offers the reasons that match the status, and clears the reason when the status changes', async () => {
    const row = await createSavedRecord('opportunities', { OptyId: 7, Name: 'Cold room', StatusCode: 'LOST' });
    state.store.dispatch(actions.fetchLovSuccess('opportunities', 'StatusCode', [], '', ''));
    const form = await open('opportunities', row);
    // Waits until the list for this status is no longer loading, so that a late answer can't
    // replace the reasons dispatched next.
    await vi.waitUntil(() => state.store.getState().lov.opportunities?.ReasonWonLostCode_LOST?.isLoading === false);
    const codes = () => form.findField('ReasonWonLostCode')?.lovData?.peek();
    const lossReasons = [{ LookupCode: 'RIVAL', Meaning: 'A rival' }];
    state.store.dispatch(
      actions.fetchLovSuccess('opportunities', 'ReasonWonLostCode', lossReasons, '', '', { objectName: '' }, 'LOST'),
    );
    await vi.waitUntil(() => codes()?.length);
    expect(codes()).toEqual(lossReasons);

    typeValue(form, 'ReasonWonLostCode', 'RIVAL');
    typeValue(form, 'StatusCode', 'WON');
    // Needs no waiting: `change` clears the dependent reason and refreshes the field before it
    // returns.
    expect([row.get('ReasonWonLostCode'), form.findField('ReasonWonLostCode')?.value.peek()]).toEqual([null, null]);
    // Lets scripts that the changes may have started finish before the visit ends.
    await form.settle();
  });
});
