import { foldText } from 'platform';
import type { CardText } from './cardText.ts';
import { findOwnerOfDomain } from './emailAddress.ts';
import { JobTitleMatcher } from './jobTitleMatcher.ts';
import { findMostSimilar, rateOverlap } from './likeness.ts';

interface Candidate {
  readonly line: string;
  readonly words: readonly string[];
}

/** Converts a word to the form that it has in an email address: without accents, hyphens and the like. */
const toKey = (word: string) =>
  foldText(word)
    .toLowerCase()
    .replace(/[^\p{L}]/gu, '');

/**
 * Returns the lines that may contain a name. The keys are their letters. If two lines have the same letters, the last
 * one is used.
 */
function findCandidates(card: CardText): ReadonlyMap<string, Candidate> {
  const candidates = new Map<string, Candidate>();
  for (const line of card.lines) {
    const [text] = (!card.isRecognized(line) && /\p{L}[\p{L}\p{M}'’.\- ]*/u.exec(line)) || [];
    const words = text?.replaceAll('.', '').split(/\s+/).filter(toKey) ?? [];
    if (words.length > 0) candidates.set(words.map(toKey).join(''), { line, words });
  }
  return candidates;
}

/**
 * Uses the line that is most similar to the domain of the email address. Uses the domain itself if no line is similar
 * enough.
 */
export function readOrganization(card: CardText, email: string): void {
  const companyDomain = findOwnerOfDomain(email);
  const candidates = findCandidates(card);
  const best = companyDomain && findMostSimilar(companyDomain, candidates.keys());
  if (!companyDomain || !best) return;
  const line = best.rating > 0.5 ? candidates.get(best.text)?.line : undefined;
  if (line) card.markRecognized(line);
  card.fields.set('Organization', line?.trim() ?? companyDomain);
}

/** Turns "JANE" and "jane" into "Jane", but leaves "McCarthy" unchanged. */
function capitalize(word: string): string {
  const isMixed = word !== word.toUpperCase() && word !== word.toLowerCase();
  return isMixed ? word : word.toLowerCase().replace(/(?<![\p{L}\p{M}])\p{L}/gu, (letter) => letter.toUpperCase());
}

/** Returns how many of the words belong to the first name, based on the words that appear in the email address. */
function countFirstNames(words: readonly string[], mailName: string): number {
  if (words.length < 3) return 1;
  const isInAddress = (word: string) => toKey(word).length > 1 && mailName.includes(toKey(word));
  const lastInAddress = words.findLastIndex(isInAddress);
  if (lastInAddress < 0) return words.length - 1;
  return Math.max(lastInAddress, 1);
}

/** Minimum overlap of a name and the email address. */
const minOverlap = 0.5;

/**
 * Uses the line that is most similar to the email address. If the name is missing or was misread, another line is the
 * most similar one, such as the job title. Then sets nothing, because users easily overlook a wrong name.
 */
export async function readName(card: CardText, email: string): Promise<void> {
  const companyDomain = findOwnerOfDomain(email);
  if (!companyDomain) return;
  const mailName = email.slice(0, email.indexOf('@')).replace(/[\d\s./_-]/g, '');
  const candidates = findCandidates(card);
  const bestForPerson = findMostSimilar(mailName, candidates.keys());
  const bestForCompany = findMostSimilar(companyDomain, candidates.keys());
  if (!bestForPerson || !bestForCompany) return;
  const isPerson = bestForPerson.rating > bestForCompany.rating / 2;
  const { text } = isPerson ? bestForPerson : bestForCompany;
  if (rateOverlap(text, isPerson ? mailName : companyDomain) < minOverlap) return;
  const words = candidates.get(text)?.words.map(capitalize) ?? [];
  if (await JobTitleMatcher.getInstance().findExactMatch('JobTitle', words.join(' '))) return;
  const count = countFirstNames(words, mailName);
  const [first, last] = [words.slice(0, count).join(' '), words.slice(count).join(' ')];
  card.fields.set('FirstName', first);
  if (last) card.fields.set('LastName', last);
  card.fields.set('Name', last ? `${first} ${last}` : first);
}

/** Returns the letters of the line below the name. Empty if the line contains another recognized field. */
export function findTitleLine(card: CardText): string {
  const { fields, lines } = card;
  const firstName = fields.get('FirstName')?.toLowerCase();
  if (!firstName) return '';
  const index = lines.findIndex((line) => !card.isRecognized(line) && line.toLowerCase().includes(firstName));
  const lineBelow = index < 0 ? '' : (lines[index + 1] ?? '').trim();
  const otherFields = (['PhoneNumber', 'Organization', 'AddressLine1'] as const).flatMap(
    (name) => fields.get(name) ?? [],
  );
  if (otherFields.some((text) => lineBelow.includes(text))) return '';
  return lineBelow.replace(/[^\p{L}\p{M}\- ]/gu, '').trim();
}
