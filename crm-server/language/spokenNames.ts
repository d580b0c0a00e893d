import { toPlainMarks } from '../toPlainMarks.ts';
import { type CompanyInTown, nameCompaniesInTowns } from './companiesInTowns.ts';
import { dayWords } from './spokenTimes.ts';

/** How speech recognizers write Irish first names. */
const soundAlikes: Readonly<Record<string, string>> = {
  aisling: 'ashling ashlin aislin',
  aoife: 'eefa eva ifa',
  aine: 'anya onya',
  caoimhe: 'keeva kiva queeva',
  ciaran: 'kieran kieron keiran kiaran',
  eimear: 'eimer emer eemer',
  eoin: 'owen',
  fintan: 'finton',
  gerard: 'jerry gerry ger',
  grainne: 'grania gronya',
  maeve: 'meave maev',
  maire: 'marie maura moira',
  niamh: 'neve neeve nieve',
  oisin: 'usheen osheen',
  padraig: 'patrick porrick paudrig',
  roisin: 'rosheen rosheene',
  seamus: 'shamus',
  sean: 'shawn shaun',
  sinead: 'shinade shinaid',
  siobhan: 'shivaun chevonne shavon',
  tadhg: 'tige taig tadgh teague',
};

const spellings = new Map(
  Object.entries(soundAlikes).flatMap(([name, others]) => others.split(' ').map((other) => [other, name])),
);

const toPlain = (text: string) => toPlainMarks(text).normalize('NFKD').replace(/\p{M}/gu, '').toLowerCase();

/**
 * Returns the same key for names that differ only in spaces, marks, double letters, or the spelling of a first name.
 */
const toKey = (text: string) =>
  toPlain(text)
    .split(/[^\p{L}\p{N}]+/u)
    .map((word) => spellings.get(word) ?? word)
    .join('')
    // "Meets" sounds like "meats".
    .replace(/ee|ea/g, 'e')
    .replace(/(.)\1+/g, '$1');

/** Matches requests for new people. Only their companies can be known. */
const newPerson =
  /\b(?:new|create|add|save)\b(?:\W+[\p{L}'’]+){0,6}\W+(?:contact|person)\b|^add (?:[\p{L}'’]+ ){2,4}to /iu;
/** Matches requests for new people and companies, whose names can resemble the known ones. */
const newName =
  /\b(?:new|create|add|save)\b(?:\W+[\p{L}'’]+){0,6}\W+(?:contact|person|customer|account|company|prospect)\b/iu;

const newJob =
  /^(\p{L}[\p{L}’'-]+(?: \p{L}[\p{L}’'-]+){1,2}?)(?:['’]s| is) (?:now )?(?:the|their|a) new (\p{L}+(?: \p{L}+)??)(?: (?:at|in|for|with) ([^?,\d]+?))?[\s.!]*$/iu;

/**
 * Turns "Helen Power is the new buyer at Dunmore Bakery" into a change if she's a known contact. Others are new ones.
 */
export function withNewJob(spoken: string, { people, employers }: KnownNames): string {
  // "Helen Power at Dunmore Bakery is the new buyer"
  const text = spoken.replace(
    /^(\p{L}[\p{L}’'-]+ \p{L}[\p{L}’'-]+) (?:at|in|from|of) ([^,?\d]+?) is (?:now )?(?:the|their) new (\p{L}+(?: \p{L}+)?)(?=[\s.!]*$)/iu,
    '$1 is the new $3 at $2',
  );
  const [, name = '', job = '', company = ''] = newJob.exec(text) ?? [];
  const isHere = (index: number) => toKey(employers?.[index] ?? '').startsWith(toKey(company));
  const namesakes = people.flatMap((person, index) => (toKey(person) === toKey(name) ? [index] : []));
  if (!name || !namesakes.some(isHere)) return text;
  return `Change the job title of ${name}${company && namesakes.length > 1 ? ` at ${company}` : ''} to ${job}`;
}

const ownedThings =
  /^(?:visit|meeting|appointment|call|task|deal|lead|number|mobile|phone|e-?mail|address|account|company|quote|birthday)$/i;

/** Number of words in the longest names. */
const longestName = 6;

/** Names in the CRM. */
export interface KnownNames {
  readonly people: readonly string[];
  /** Companies of the people, in the same order. */
  readonly employers?: readonly string[];
  readonly companies: readonly string[];
  /** Companies that users can also name by their town, as in "the brewery in Tuam". */
  readonly towns?: readonly CompanyInTown[];
}

/** Whether a contact has this name or first name. */
export function isContact(name: string, { people }: KnownNames): boolean {
  const key = toKey(name);
  return people.some((person) => [person, person.split(' ', 1)[0] ?? person].some((each) => toKey(each) === key));
}

/** People say "Dunmore Bakery" for Dunmore Bakery Group. */
const shortenCompany = (name: string) => name.replace(/(?<=^\S+ .+) (?:Group|Company|Co-op|Ltd)$/u, '');

/** Returns the names by their keys. Includes surnames such as "O’Brien", which recognizers write as two words. */
function findNames({ people, companies }: KnownNames, hasFirstNames: boolean): ReadonlyMap<string, string> {
  const surnames = people.flatMap((name) => /(?:O['’]|Ma?c)\p{Lu}\p{L}+$/u.exec(name) ?? []);
  const firstNames = hasFirstNames ? people.map((name) => name.split(' ', 1)[0] ?? name) : [];
  const shortNames = companies.map(shortenCompany);
  return new Map(
    [...firstNames, ...surnames, ...people, ...shortNames, ...companies].map((name) => [toKey(name), name]),
  );
}

/** Matches the beginning of a report about a visit, up to the company. */
const visitStart =
  /^(?:(?:i|we|i['’]?m|we['’]?re|i['’]?ve|we['’]?ve|have|am|are|was|were|log that|just|only|now)\s+)*(?:left|leaving|(?:(?:came|come|coming) )?out of|been (?:(?:in|over|out|up|down) )?(?:to|at|in|with)|back from|finished (?:up )?(?:at|in|with)|(?<=\b(?:was|were) )(?:in with|in|at|with)|visited|met|saw|went to|called (?:in )?to|(?:dropped|popped) (?:in )?(?:to|into))\s+/iu;

/** Matches what follows a company if it isn't more about the visit, such as "yesterday" or "with Una". */
const newsAfterCompany = new RegExp(
  `^[.,]? (?!(?:${dayWords}|and|or|at|in|on|with|about|for|to|from|re|over|this|last|earlier|just|again|now|then|there|log|is|was|were|off|people|lads|crowd|folks)(?!\\p{L}))\\p{L}`,
  'iu',
);

/**
 * Writes the pause that speech recognition leaves out after the company in "just left Ballymore Creamery Aoife Brennan
 * wants a quote". Otherwise, the next words could belong to its name. Also completes the first name of the company's
 * only Aoife.
 */
function withPauseAfterCompany(text: string, { people, employers = [], companies }: KnownNames): string {
  const [start = ''] = visitStart.exec(text) ?? [];
  const visited = text.slice(start.length);
  // "Newcastle West Cold Stores" isn't Newcastle West.
  const [company] = (start ? companies : [])
    .flatMap((name) => [name, shortenCompany(name)])
    .filter((name) => visited.startsWith(name))
    .toSorted((one, other) => other.length - one.length);
  const news = visited.slice(company?.length);
  if (!company || !newsAfterCompany.test(news)) return text;
  const [, separator = '', firstName = ''] = /^([.,]? )([\p{L}’'-]+)/u.exec(news) ?? [];
  const [person, ...namesakes] = people.filter(
    (name, index) => employers[index]?.startsWith(company) && toKey(name.replace(/ .*/, '')) === toKey(firstName),
  );
  const rest = news.slice(separator.length);
  const isComplete = !person || namesakes.length > 0 || rest.startsWith(person);
  return `${start}${company}. ${isComplete ? rest : person + rest.slice(firstName.length)}`;
}

/**
 * Corrects names that a speech recognizer has written as they sound, such as "kieran o brien" for Ciarán O’Brien, or
 * "west port mills". In long sentences, leaves first names alone, because they can belong to people outside the CRM.
 */
export function correctNames(written: string, known: KnownNames): string {
  if (newPerson.test(written) && known.people.length > 0) return correctNames(written, { ...known, people: [] });
  if (newName.test(written) && known.people.length > 0) return written;
  const text = nameCompaniesInTowns(written, known.towns ?? []);
  const addresses = [...text.matchAll(/\S*(?:@|\p{L}\.\p{L}{2})\S*/gu)];
  const isInAddress = (position: number) =>
    addresses.some(({ 0: address, index }) => position >= index && position < index + address.length);
  const words = [...text.matchAll(/[\p{L}\p{N}&]+(?:['’]\p{L}+)*/gu)].filter(({ index }) => !isInAddress(index));
  const names = findNames(known, words.length <= 4);
  const firstNames = findNames(known, true);
  const findName = (written: string, next = '') => {
    const name = names.get(toKey(written));
    // "Gerards visit" is about a contact, whatever else the sentence contains.
    const owners = ownedThings.test(next) ? firstNames : names;
    const owner = name ?? owners.get(toKey(written.replace(/['’]?s$/, '')));
    return name ?? (owner && /s$/.test(written) ? `${owner}’s` : undefined);
  };
  let corrected = '';
  let end = 0;
  for (let index = 0; index < words.length; index++) {
    const start = words[index]?.index ?? 0;
    for (let count = Math.min(longestName, words.length - index); count > 0; count--) {
      const last = words[index + count - 1];
      const written = text.slice(start, last && last.index + last[0].length);
      // In "give Caoimhe a ring", the sound of "a" could belong to her name.
      const name = /\s(?:an?|as|i|in|on|at|is|to|so|of|or)$/i.test(written)
        ? undefined
        : findName(written, words[index + count]?.[0]);
      if (!name) continue;
      corrected += text.slice(end, start) + name;
      end = start + written.length;
      index += count - 1;
      break;
    }
  }
  return withPauseAfterCompany(corrected + text.slice(end), known);
}
