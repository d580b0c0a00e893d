import type { JsonObject } from '../../route.ts';
import type { Reader, Slots } from '../notation.ts';
import { toWords, type Word } from '../words.ts';

/** Names that the CRM knows, by type. "towns" are those of customers. */
export type Names = Readonly<Record<string, string>>;

export const noNames: Names = {};

/** A name in a sentence, and the types whose records have it. */
export interface Name {
  readonly text: string;
  readonly resources: readonly string[];
}

const activityTypes: Readonly<Record<string, string>> = {
  tasks: 'TASK',
  appointments: 'APPOINTMENT',
  callReports: 'CALLREPORT',
};
const nameAttributes: Readonly<Record<string, string>> = {
  contacts: 'ContactName',
  accounts: 'OrganizationName',
  opportunities: 'Name',
  leads: 'Name',
  products: 'Name',
  activities: 'Subject',
};

/** Returns the words of a name as they're compared with others: "return gerards call" */
const joinWords = (words: readonly Word[]) =>
  words
    .map(({ text }) => text)
    .join(' ')
    .replaceAll(" 's", 's');
const toText = (name: string) => joinWords(toWords(name));

/** Records never change, since each write replaces them. So their words only need to be read once. */
const knownWords = new WeakMap<JsonObject, string>();

function wordsOf(record: JsonObject, attribute: string): string {
  const known = knownWords.get(record);
  if (known !== undefined) return known;
  const words = toText(`${record[attribute] ?? ''}`);
  knownWords.set(record, words);
  return words;
}

/** Collects the names of all records. Each name is between bars, as in "| gerard hanley | helen power |". */
export function collectNames(recordsOf: (resource: string) => readonly JsonObject[]): Names {
  const join = (names: readonly string[]) => `| ${[...new Set(names)].join(' | ')} |`;
  const namesOf = (resource: string, type?: string) =>
    recordsOf(resource).flatMap((record) =>
      type && record.ActivityFunctionCode !== type ? [] : [wordsOf(record, nameAttributes[resource] ?? '')],
    );
  const customers = [...recordsOf('accounts'), ...recordsOf('contacts')];
  const placesOf = (attribute: string) =>
    [...new Set(customers.map((record) => record[attribute]))].map((place) => toText(`${place ?? ''}`));
  const counties = placesOf('County').map((county) => county.replace(/^co /, ''));
  // Towns on the map, also without customers: "Dublin, Co. Dublin, Ireland"
  const mapTowns = recordsOf('mapAddresses').flatMap(
    ({ fullAddress }) => /^([^,]+), Co\. [^,]+, \D+$/.exec(`${fullAddress}`)?.[1] ?? [],
  );
  return {
    ...Object.fromEntries(Object.keys(nameAttributes).map((resource) => [resource, join(namesOf(resource))])),
    ...Object.fromEntries(
      Object.entries(activityTypes).map(([type, code]) => [type, join(namesOf('activities', code))]),
    ),
    towns: join([...placesOf('City'), ...mapTowns.map(toText).filter((town) => !counties.includes(town))]),
    counties: join(counties),
  };
}

/** Words that are in many names, and mean nothing on their own */
const commonWords = new Set(
  'a an the of for in on at to and with from by new next last one two three year call visit meeting task quote it hot cold'.split(
    ' ',
  ),
);

/** Returns the types with a record whose name contains this phrase. */
const findTypes = (names: Names, types: readonly string[], phrase: string) =>
  phrase.split(' ').every((word) => commonWords.has(word) || /^\d+$/.test(word))
    ? []
    : types.filter((type) => {
        // Subjects consist of ordinary words, so a part of them could mean anything.
        const isWhole = type === 'towns' || type === 'counties' || type in activityTypes;
        return names[type]?.includes(isWhole ? `| ${phrase} |` : ` ${phrase} `);
      });

const lengths = [8, 7, 6, 5, 4, 3, 2, 1];

/** Reads a name, or only some of its words, as in "Kerrigan" or "creamery". */
const readName =
  (slot: string, types: readonly string[]): Reader =>
  (sentence, at) => {
    const readings = lengths.flatMap((length) => {
      const end = at + length;
      if (end > sentence.words.length || sentence.words[end - 1]?.text === "'s") return [];
      const written = sentence.textOf(at, end);
      const phrase = joinWords(sentence.words.slice(at, end));
      // Many people leave out the apostrophe, as in "helen powers email".
      for (const ending of ['', 's']) {
        const resources = phrase.endsWith(ending)
          ? findTypes(sentence.context.names, types, phrase.slice(0, phrase.length - ending.length))
          : [];
        const value: Name = { text: written.slice(0, written.length - ending.length), resources };
        if (resources.length > 0) return [{ end, found: [{ slot, value, from: at, to: end }] }];
      }
      return [];
    });
    if (readings.length === 0) sentence.noteFailure(at);
    return readings;
  };

const recordTypes = ['contacts', 'accounts', 'opportunities', 'leads', 'products', ...Object.keys(activityTypes)];

export const nameSlots: Slots = {
  person: readName('person', ['contacts']),
  company: readName('company', ['accounts']),
  customer: readName('customer', ['contacts', 'accounts']),
  record: readName('record', recordTypes),
  appointmentName: readName('appointmentName', ['appointments']),
  town: readName('town', ['towns']),
  county: readName('county', ['counties']),
};
