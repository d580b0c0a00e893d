/*
 * Shows sample shelves of the aggregation card as a task, an appointment and plain numbers,
 * followed by address cards and a list of children found by name. The task and appointment cards
 * get their state from observables created here and report clicks through events, so the listeners
 * play the part of the record that would normally change. The appointment also puts its answer
 * choices into the shared store before its card is made.
 */
import { observable } from 'kxs/kxobservable';
import { actions, state } from 'vkcore';
import type { LayoutField } from '../../layout/layoutField.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import { sampleField, sampleItem } from './samples/sampleItems.ts';
import { longText, samplePeople, sampleRows, sampleTitle } from './samples/sampleRows.ts';
import { shelf, showShelves } from './samples/sampleShelf.ts';
import '../../kestrix-composites/kx-vkm/aggregation/index.ts';
import '../../kestrix-composites/kx-vkm/child-lookup/index.ts';
import '../../kestrix-composites/kx-vkm/formatted-address/index.ts';

/**
 * The observable is both an item property and captured by the listener, so writing to it updates
 * the card without replacing its items.
 */
function task(status: string) {
  const statusCode = observable<unknown>(status);
  const card = make('kx-vkm-aggregation', {
    items: [{ name: 'taskStatus', statusCode, isTaskOverdue: observable(true) }],
  });
  card.addEventListener('toggleTask', () => {
    // Any status other than COMPLETE turns into COMPLETE, and COMPLETE turns into NOT_STARTED, so
    // a third status could not be reached again by toggling.
    statusCode.value = statusCode.value === 'COMPLETE' ? 'NOT_STARTED' : 'COMPLETE';
  });
  return card;
}

function appointment() {
  const codes = Object.entries({ ACCEPT: 'Accept', TENTATIVELY_ACCEPT: 'Maybe', REJECT: 'Decline' });
  // The store takes pairs of code and meaning: ACCEPT becomes { LookupCode: 'ACCEPT', Meaning:
  // 'Accept' }.
  const list = codes.map(([LookupCode, Meaning]) => ({ LookupCode, Meaning }));
  state.store.dispatch(actions.fetchLovSuccess('appointments', 'ResponseCode', list, undefined, undefined));
  const responseCode = observable<LayoutField | undefined>(sampleField('ACCEPT'));
  const showTimeAs = observable<LayoutField | undefined>(sampleField('Busy', { label: 'Shown as', showLabel: true }));
  const card = make('kx-vkm-aggregation', {
    items: [
      { name: 'recurPattern', rendered: true },
      { name: 'appointmentStatus', responseCode, showTimeAs },
      { name: 'InviteeCount', label: 'Invitees', value: 3 },
    ],
    recurPattern: ['Every week on Thursday', 'Until 25 June 2026'],
  });
  card.addEventListener('respondAppointment', (event) => {
    // The instanceof check narrows the event type so that its detail can be read. The whole field
    // is replaced by a new one holding the chosen code.
    if (event instanceof CustomEvent) responseCode.value = sampleField(event.detail.action.value);
  });
  return card;
}

const address = (isPrimary: boolean, kind: string, lines: string) =>
  make('kx-vkm-formatted-address', {
    item: sampleItem('mstyle108', {
      primaryIndicator: sampleField(isPrimary),
      secondaryItem: kind,
      tertiaryItem: lines,
    }),
  });

async function makeShelves(): Promise<readonly Node[]> {
  const counters = [
    { name: 'opportunityCount', label: 'Open opportunities: 3', value: '€214,500' },
    { name: 'openTasks', label: 'Open tasks: 4', value: '1 overdue' },
    { name: 'long', label: longText, value: '50+' },
  ];
  const children = [...samplePeople(2), ...sampleRows('mstyle101', [{ primaryItem: longText }])];
  return [
    shelf('A task: overdue, completed', task('NOT_STARTED'), task('COMPLETE')),
    shelf('An appointment', appointment()),
    shelf('Numbers', make('kx-vkm-aggregation', { items: counters })),
    shelf(
      'Addresses',
      address(true, 'Office', 'Plant gate 2<BR>Mallow<BR>Co. Cork'),
      address(false, longText, longText),
      address(false, 'Ship to', ''),
    ),
    shelf('Children by name', make('kx-vkm-child-lookup', { items: children, stripTitle: sampleTitle('Invitees') })),
  ];
}

export const piece: Piece = {
  title: 'Status, numbers, addresses and children',
  render: (host) => showShelves(host, makeShelves),
};
