/*
 * Shows how one text element displays values of different types, as a list of terms and
 * descriptions. Each entry of a table names the display type and the value, and may add facts
 * about the field or properties of the element. The loop makes a field from the first three parts
 * and hands it to the element with the fourth.
 */
import { observable } from 'kxs/kxobservable';
import type { BindTextElement } from '../../kestrix-composites/kx-vkm/bind-text/index.ts';
import type { LayoutField } from '../../layout/layoutField.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import { sampleField } from './samples/sampleItems.ts';
import { showShelves } from './samples/sampleShelf.ts';

/**
 * The parts are found by position, so a sample that needs only element properties still passes an
 * empty object as its third part.
 */
type Sample = readonly [displayType: string, value: unknown, facts?: Partial<LayoutField>, Partial<BindTextElement>?];

const withText = { showText: 'yes' };

/**
 * Built on each render, so the observable flag and the encoded text are new every time.
 */
const makeSamples = (): Readonly<Record<string, Sample>> => ({
  Text: ['text', 'Dairy processing'],
  'With its label': ['text', 240, { label: 'Employees', showLabel: true }],
  Phone: ['phone', '+353 21 555 0142', {}, withText],
  'Icon only': ['mobile', '087 555 0199'],
  'Must not be called': ['phone', '021 555 0142', { dncFlag: observable(true) }, withText],
  Mail: ['email', 'accounts.payable.department@ballymore-creamery.example', {}, withText],
  Address: ['address', '#12 Navigation Road, Mallow, Co. Cork'],
  'Meeting by phone': ['location', '0215550142'],
  'Meeting on the web': ['location', 'https://meet.example/mallow'],
  Website: ['url', 'www.example.com'],
  'Unsafe link': ['url', 'javascript://alert(1)'],
  Selector: ['selector', 'Niamh Doyle', { label: 'Owner' }],
  'Rich text': ['attachment', btoa('<p>Wants it <b>by June</b>:</p><ol><li>Quote</li><li>Site walk</li></ol>')],
  Lines: ['multiLineText', 'Gate 2\nAsk for Aoife\nHard hat needed'],
  Critical: ['critical', true, {}, { showBooleanLabelOnly: true }],
  Flag: ['boolean', true, { label: 'Under warranty' }, { showBooleanLabelOnly: true }],
  Empty: ['text', ''],
});

async function makeShelves(): Promise<readonly Node[]> {
  const rows = Object.entries(makeSamples()).flatMap(([name, [rawDisplayType, value, facts, properties]]) => {
    // The facts are spread after the display type and could therefore replace it.
    const item = sampleField(value, { rawDisplayType, ...facts });
    // Returning a pair and flattening it makes each term and description a direct child of the
    // list. Spreading missing properties adds nothing.
    return [make('dt', {}, name), make('dd', {}, make('kx-vkm-bind-text', { item, ...properties }))];
  });
  return [make('dl', { className: 'sample-paper' }, ...rows)];
}

export const piece: Piece = { title: 'Values by display type', render: (host) => showShelves(host, makeShelves) };
