/*
 * Shows the objective picker for completing objectives, empty, in a form, and while its choices
 * are missing. The picker only reports edits as events; the listeners here apply them to its
 * items, as a form would. Codes must be published under an object name for a picker with that name
 * to offer choices.
 */
import { unwrap } from 'kxs/kxobservable';
import type {
  Objective,
  ObjectiveAddDetail,
  ObjectiveDeleteDetail,
  ObjectiveEditDetail,
} from '../../kestrix-composites/kx-vkm/objective-picker/index.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import { publishObjectiveCodes, sampleObjective } from './samples/sampleObjectives.ts';
import { shelf, showShelves } from './samples/sampleShelf.ts';
import '../../kestrix-composites/kx-vkm/objective-picker/index.ts';
import './samples/samplePage.css';

const className = 'sample-wide';
const stripTitle = { label: 'Objectives' };
const long = 'Find out whether the night shift can keep running while both blast freezers are being swapped';

/** Creates an objective picker. When the user edits it, its items change, as in a form. */
function createEditor(objectName: string, items: readonly Objective[]): HTMLElement {
  const picker = make('kx-vkm-objective-picker', { className, isEdit: true, objectName, stripTitle, items });
  // Reads picker.items when the event fires, not when the listener is added, so each change builds
  // on the earlier ones. Missing items count as an empty list.
  const onEvent = <Detail>(type: string, change: (detail: Detail, current: readonly Objective[]) => void) =>
    picker.addEventListener(type, (event) => event instanceof CustomEvent && change(event.detail, picker.items ?? []));
  onEvent<ObjectiveAddDetail>('objectiveAdd', ({ newObjectiveText, newObjectiveCode: code }, current) => {
    // Assigns a new array instead of pushing, so the picker's property setter sees the change.
    picker.items = [...current, sampleObjective(newObjectiveText, { code })];
  });
  onEvent<ObjectiveDeleteDetail>('objectiveDelete', ({ itemKey }, existing) => {
    // An item is removed if either test matches: it has the same key object, or the raw value of
    // its tertiary item equals the value of the deleted key.
    picker.items = existing.filter(
      (item) => item.itemKey !== itemKey && unwrap(item.tertiaryItem?.rawValue) !== itemKey.value,
    );
  });
  onEvent<ObjectiveEditDetail>('objectiveEdit', ({ itemKey, newText }, current) => {
    const text = current.find((item) => item.itemKey === itemKey)?.primaryItem?.value;
    // The text is an observable, so it is changed in place and the items array stays the same. If
    // no item has this key object, nothing happens.
    if (text) text.value = newText;
  });
  return picker;
}

async function makeShelves(): Promise<readonly Node[]> {
  // Only 'samples' gets codes here. The last shelf uses 'unfetched', which stays without choices
  // and so keeps showing the loading state.
  publishObjectiveCodes('samples', { DEMO: 'Demo', PRICE: 'Pricing', MEASURE: 'Measure the site', DATE: 'Fix a date' });
  // Called once per shelf, so that edits in the form do not alter the objectives of the first
  // shelf.
  const makeItems = () => [
    sampleObjective('Pricing', { code: 'PRICE', isCompleted: true }),
    sampleObjective('Call back'),
    sampleObjective(long),
  ];
  return [
    shelf('Objectives to complete', make('kx-vkm-objective-picker', { className, stripTitle, items: makeItems() })),
    shelf(
      'Without objectives, nothing is shown',
      make('kx-vkm-objective-picker', { className, stripTitle, items: [] }),
    ),
    shelf('In a form', createEditor('samples', makeItems())),
    shelf('While the choices are loading', createEditor('unfetched', [])),
  ];
}

export const piece: Piece = { title: 'Objectives', render: (host) => showShelves(host, makeShelves) };
