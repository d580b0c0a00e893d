/*
 * Shows search fields with many, few, late, failing or no suggestions, and writes the last
 * submitted text to one shared output. Suggestions come from array data providers that filter by
 * label. The slow and failing fields use a subclass that puts a promise in front of the data.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import 'kxs/kxinputsearch';
import '../inputs/textFields.css';

type Search = HTMLElementTagNameMap['kx-input-search'];

const towns = ['Ballymore', 'Mallow', 'Little Island', 'Castletownbere', 'Limerick', 'Dunmore East', 'Kerrigan Cross'];
/**
 * The number keeps the names distinct, as they are also the keys: index 0 gives "Ballymore
 * Creamery 1", and index 7 gives "Ballymore Creamery 8".
 */
const names = Array.from({ length: 200 }, (_each, index) => `${towns[index % towns.length]} Creamery ${index + 1}`);

const createProvider = (labels: readonly string[]) =>
  new ArrayDataProvider(
    labels.map((label) => ({ label, value: label })),
    { keyAttributes: 'value', textFilterAttributes: ['label'] },
  );

/** Waits for `answer` before it returns data, and rejects if `answer` does. */
class Delayed extends ArrayDataProvider<object> {
  /**
   * Takes a function instead of a promise, so that each request waits or fails anew. A rejected
   * promise made in advance would count as unhandled until a search used it.
   */
  constructor(private readonly answer: () => Promise<unknown>) {
    super(
      towns.map((label) => ({ label, value: label })),
      { keyAttributes: 'value', textFilterAttributes: ['label'] },
    );
  }

  /**
   * Gets the iterator from the base class, so filtering still works as usual, and wraps its
   * `next`. Each call waits for `answer` first. If that rejects, the inner `next` isn't called and
   * the caller gets the rejection.
   */
  override fetchFirst(parameters?: Parameters<ArrayDataProvider<object>['fetchFirst']>[0]) {
    const iterator = super.fetchFirst(parameters)[Symbol.asyncIterator]();
    return { [Symbol.asyncIterator]: () => ({ next: () => this.answer().then(() => iterator.next()) }) };
  }
}

export const piece: Piece = {
  title: 'Search with suggestions',
  render(host) {
    const log = make('output', {});
    // The placeholder is also set as the accessible name, as the field gets no other label here.
    const search = (placeholder: string, properties: Partial<Search> = {}) => {
      const field = make('kx-input-search', { placeholder, ...properties });
      field.ariaLabel = placeholder;
      field.addEventListener('kxValueAction', (event) => {
        log.textContent = `Searched for "${event instanceof CustomEvent && event.detail.value}"`;
      });
      return field;
    };
    host.append(
      make(
        'div',
        { className: 'workbench-fields' },
        search('Search accounts', { suggestions: createProvider(names) }),
        search('Search again', { suggestions: createProvider(names), value: 'Mallow' }),
        search('Without suggestions'),
        search('Nothing to suggest', { suggestions: createProvider([]) }),
        search('Slow', { suggestions: new Delayed(() => new Promise((resolve) => setTimeout(resolve, 1500))) }),
        search('Failing', { suggestions: new Delayed(() => Promise.reject(new Error('Offline'))) }),
      ),
      log,
    );
  },
};
