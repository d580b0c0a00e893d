/*
 * Builds the sample options for the select pieces, as flat lists, as groups, and as lists that
 * arrive late or not at all. `toOptions` uses a label as the value too, and the providers take
 * `value` as the key, so labels must differ within a list.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { ArrayTreeDataProvider } from 'kxs/kxarraytreedataprovider';

type Option = { readonly label: string; readonly value: string };

export const stages = ['Qualification', 'Analysis', 'Proposal', 'Negotiation', 'Closed, won', 'Closed, lost'];
const towns = ['Ballymore', 'Mallow', 'Little Island', 'Castletownbere', 'Limerick', 'Dunmore East', 'Kerrigan Cross'];

const toOptions = (labels: readonly string[]): readonly Option[] => labels.map((label) => ({ label, value: label }));

/**
 * The towns repeat after seven entries, but the number keeps the labels distinct: index 0 gives
 * "Ballymore, district 1", and index 7 gives "Ballymore, district 8".
 */
export const districts = (count: number): readonly string[] =>
  Array.from({ length: count }, (_each, index) => `${towns[index % towns.length]}, district ${index + 1}`);

export const createProvider = (labels: readonly string[]) =>
  new ArrayDataProvider(toOptions(labels), { keyAttributes: 'value', textFilterAttributes: ['label'] });

/**
 * Replaces `fetchFirst` on a single provider. `answer` is a function, so the wait or the rejection
 * begins when data is requested, not when the provider is created.
 */
const delayed = (answer: () => Promise<unknown>) => {
  const provider = createProvider(stages);
  return Object.assign(provider, {
    fetchFirst: (parameters: object) => {
      // Calls the method of the prototype, because `provider.fetchFirst` is now the replacement
      // and would call itself.
      const iterator = ArrayDataProvider.prototype.fetchFirst.call(provider, parameters)[Symbol.asyncIterator]();
      return { [Symbol.asyncIterator]: () => ({ next: () => answer().then(() => iterator.next()) }) };
    },
  });
};

export const provideSlowly = () => delayed(() => new Promise((resolve) => setTimeout(resolve, 1500)));
export const failToProvide = () => delayed(() => Promise.reject(new Error('Offline')));

/**
 * The first four stages, up to "Negotiation", are open, and the last two are closed.
 */
export const groups = () =>
  new ArrayTreeDataProvider<object>(
    [
      { label: 'Open', value: 'open', children: toOptions(stages.slice(0, 4)) },
      { label: 'Closed', value: 'closed', children: toOptions(stages.slice(4)) },
    ],
    { keyAttributes: 'value', textFilterAttributes: ['label'] },
  );
