/*
 * Renders three sample forms into one host to show label edges and both directions of flow. The
 * address fields serve two of the forms, so the same list can be compared row by row and column by
 * column.
 */
import { h, render } from 'preact';
import { type FormControl, VFormGenerator } from './formGenerator.tsx';

const field = (value: string) => h('kx-input-text', { value });

/**
 * The first field names no edge, so the theme decides whether its label is really inside.
 */
const fieldsWithLabelEdges: readonly FormControl[] = [
  { content: field('Freezer retrofit, Mallow plant'), labelText: 'Name' },
  { content: field('Ballymore Creamery'), labelText: 'Account', labelEdge: 'top' },
  { content: field('Niamh Doyle'), labelText: 'Owner', labelEdge: 'start', labelWidth: '40%' },
];

const addressFields: readonly FormControl[] = [
  { content: field('12 Harbour Row'), labelText: 'Street' },
  { content: field('Cobh'), labelText: 'City' },
  { content: field('P24 X201'), labelText: 'Postal code' },
  { content: field('Ireland'), labelText: 'Country' },
];

/**
 * Shows sample forms that are generated from lists of fields. The page must register the fields' elements. Returns a
 * function that removes the forms.
 */
export function showForms(host: HTMLElement): () => void {
  render(
    <>
      <h3>Labels inside, above and at the start</h3>
      <VFormGenerator formControls={fieldsWithLabelEdges} />
      <h3>Row by row</h3>
      <VFormGenerator formControls={addressFields} columns={2} />
      <h3>Column by column</h3>
      <VFormGenerator formControls={addressFields} columns={2} direction="column" />
    </>,
    host,
  );
  // Rendering nothing into the same host unmounts the forms.
  return () => render(null, host);
}
