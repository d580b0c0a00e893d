/*
 * Runs the header card in a browser and checks what its host can observe: the events that taps
 * emit, the gestures that are logged, and the visible text as values change or the header
 * collapses. Each test renders its own header with `show`, and the tests about events start
 * collecting before the first tap. Action sheets are operated through the labels of their buttons.
 */
import { observable } from 'kxs/kxobservable';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import {
  loadSampleDefinition,
  sampleActions,
  sampleAvatar,
  sampleField,
} from '../../../dev/cards/samples/sampleItems.ts';
import { sampleRows, sampleSeriesActions } from '../../../dev/cards/samples/sampleRows.ts';
import { collectEvents, press, useElementPage } from '../packPage.testing.ts';
import './index.ts';

const { show, gestures } = useElementPage();

const objectTitle = { name: 'appointments', label: 'Appointment', icon: 'calendar' };
const itemKey = { name: 'Id', value: observable<unknown>(7) };
const logged = () => gestures().map(({ type, objectName }) => `${type} ${objectName}`);
/**
 * `innerText` leaves out hidden elements, so the result holds just the lines that a user can see.
 */
const wordsOf = ({ innerText }: HTMLElement) => innerText.split('\n').filter((line) => line.trim());

test('the edit button asks which part of a series to edit, but doesn’t ask for a single record', async () => {
  const header = await show('kx-vkm-header-card', { objectTitle, itemKey, primaryActions: sampleSeriesActions });
  const events = collectEvents(header, 'primaryActionSelection');
  await press('Edit');
  await press('The whole series');
  // A new value of the property splits the actions again. The plain edit action offers no choices,
  // so the next press reports it without a question.
  header.primaryActions = sampleActions.filter(({ name }) => name === 'edit');
  await press('Edit');

  const id = 'apptRecurEdit.series';
  // The id is split at its dot and put in capitals: the first half becomes `value`, the second the
  // value of the choice. The id itself keeps its case.
  const series = { id, value: 'APPTRECUREDIT', childActionSelected: { id, value: 'SERIES' } };
  expect(events.map(([, detail]) => detail)).toEqual([
    { itemKey, action: expect.objectContaining(series) },
    { itemKey, action: { name: 'edit', value: 'EDIT', type: 'regular' } },
  ]);
  // The first press on Edit merely opens the question and logs nothing. The choice has no name, so
  // it is logged by its id.
  expect(logged()).toEqual([`header_primary_action_selection ${id}`, 'header_edit_action appointments']);
  // Editing has its own button, so nothing is left for the menu, which is then not rendered.
  expect([header.matches('.no-filtered-actions'), header.querySelector('.header-actions')]).toEqual([true, null]);
});

test('the menu emits no event until the last question is answered', async () => {
  const header = await show('kx-vkm-header-card', { objectTitle, primaryActions: sampleSeriesActions });
  const events = collectEvents(header, 'primaryActionSelection');
  await press('Actions');
  await press('Delete');
  await expect.element(page.getByText('Delete this record?')).toBeVisible();
  // Closes the question without an answer. The gestures show that the sheet was opened and closed,
  // yet the host must not hear of a deletion.
  await userEvent.keyboard('{Escape}');
  await expect
    .poll(logged)
    .toEqual([
      'header_open_primary_actions appointments',
      'header_primary_action_selection delete',
      'header_action_close appointments',
    ]);
  expect(events).toEqual([]);

  for (const name of ['Actions', 'Delete', 'Yes']) await press(name);
  const action = { value: 'DELETE', childActionSelected: { id: 'delete.confirm', value: 'CONFIRM' } };
  expect(events).toMatchObject([['primaryActionSelection', { action }]]);
});

test('shows the record, updates with its values, and shows only the title while collapsed', async () => {
  // The empty value makes the title fall back to the alternative "C-20417" until a name is set
  // below.
  const primaryItem = sampleField('');
  const header = await show('kx-vkm-header-card', {
    avatarItem: sampleAvatar('Smith,John'),
    primaryItem,
    primaryItemAlternative: sampleField('C-20417'),
    secondaryItem: sampleField(true, { rawDisplayType: 'boolean', label: 'Key account' }),
    tertiaryItem: sampleField(false, { rawDisplayType: 'boolean', label: 'Closed' }),
    tertiarySubItem: sampleField('N', { rawDisplayType: 'boolean', label: 'Late' }),
    quaternaryItem: sampleField('Mallow'),
    widgetItem: sampleField(78, { label: 'Health' }),
  });
  // "Closed" is false and "Late" is "N", so both flags are hidden, while "Key account" is true and
  // shows its label.
  expect(wordsOf(header)).toEqual(['JS', 'C-20417', 'Key account', 'Mallow', 'Health', '78']);
  expect(header.querySelector<HTMLElement>('.header-gauge')?.style.getPropertyValue('--ring-value')).toBe('78');

  // Sets the value inside the field that the header already has, so the title must follow without
  // a new `primaryItem`.
  Object.assign(primaryItem.value ?? {}, { value: 'John Smith' });
  header.collapse();
  await expect.poll(() => [header.isCollapsed(), wordsOf(header)]).toEqual([true, ['John Smith']]);
  header.expand();
  await expect.poll(() => wordsOf(header).slice(0, 2)).toEqual(['JS', 'John Smith']);
});

test('emits events for the back button, the star, a link, and the buttons of its cards', async () => {
  await loadSampleDefinition();
  const metadata = { name: 'hints', templateType: 'mstyle136' };
  const items = observable(sampleRows('mstyle136', Array(4).fill({ primaryItem: 'Call back' })));
  const phoneItem = sampleField('021 555', { rawDisplayType: 'phone' });
  const header = await show('kx-vkm-header-card', {
    showBack: true,
    itemKey,
    phoneItem,
    headerCards: { items, metadata },
  });
  const events = collectEvents(header, 'primaryAction', 'toggleFavorite', 'itemAction', 'cardButtonAction');
  await press('Back');
  // The second click of a double click is dropped, so the list below has a single
  // `toggleFavorite`.
  await page.getByRole('button', { name: 'Not a favorite' }).dblClick();
  await page.getByRole('link', { name: 'Call 021 555' }).click();
  await page.getByRole('button', { name: 'Dismiss' }).first().click();
  await press('Show all');
  expect(events).toMatchObject([
    ['primaryAction', null],
    ['toggleFavorite', { itemKey }],
    ['itemAction', { action: { value: 'CALL', actionTargetValue: '021 555' } }],
    ['cardButtonAction', { action: { id: 'dismissSuggestion' }, related: metadata }],
    [
      'cardButtonAction',
      { name: 'hints', action: { id: 'showMore', value: 'showMore', actionTargetValue: 'showMore' } },
    ],
  ]);
  // The event for "Show all" adds an action to the strip's title. It has to do so on a copy,
  // because this object belongs to the host.
  expect(metadata).not.toHaveProperty('action');

  header.showFavorite = false;
  await expect.element(page.getByRole('button', { name: 'Not a favorite' })).not.toBeInTheDocument();
});
