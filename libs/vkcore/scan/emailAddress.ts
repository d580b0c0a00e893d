import type { CardText } from './cardText.ts';

const emailPattern = /\b[\w][\w._%+-]+@(?:[A-Z0-9-]+\.)+[A-Z]{2,}\b/i;

/** Removes the spaces that text recognition adds around dots. */
const removeSpaces = (text: string) =>
  text
    .split('.')
    .map((piece) => piece.trim().toLowerCase())
    .join('.');

export function readEmail(card: CardText, line: string): void {
  const [name, domain] = line.replace(/email/i, '').split('@');
  if (name === undefined || domain === undefined) return;
  const [found] = emailPattern.exec(`${removeSpaces(name)}@${removeSpaces(domain)}`) ?? [];
  if (!found) return;
  card.markRecognized(line);
  card.fields.set('EmailAddress', found);
}

/** Parts of domains under which companies are registered in some countries, such as "co" in "co.uk". */
const sharedDomains = new Set(['ac', 'co', 'com', 'edu', 'gov', 'net', 'or', 'org']);

/** Returns the part of a domain that names its owner: "acme" for "mail.acme.com". */
export function findOwnerOfDomain(email: string): string | undefined {
  const [names] = /[a-z0-9-.]+(?=\.[a-z]{2,})/i.exec(email.slice(email.indexOf('@') + 1)) ?? [];
  const [lastPart, partBefore] = names?.split('.').reverse() ?? [];
  return (lastPart && sharedDomains.has(lastPart) && partBefore) || lastPart;
}
