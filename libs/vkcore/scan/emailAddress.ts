import type { CardText } from './cardText.ts';

const address = /\b[\w][\w._%+-]+@(?:[A-Z0-9-]+\.)+[A-Z]{2,}\b/i;

/** Text recognition adds spaces around dots. */
const removeSpaces = (text: string) =>
  text
    .split('.')
    .map((piece) => piece.trim().toLowerCase())
    .join('.');

export function readEmail(card: CardText, line: string): void {
  const [name, domain] = line.replace(/email/i, '').split('@');
  if (name === undefined || domain === undefined) return;
  const [found] = address.exec(`${removeSpaces(name)}@${removeSpaces(domain)}`) ?? [];
  if (!found) return;
  card.use(line);
  card.fields.set('EmailAddress', found);
}

/** Parts of domains under which companies are registered in some countries, such as "co" in "co.uk". */
const shared = new Set(['ac', 'co', 'com', 'edu', 'gov', 'net', 'or', 'org']);

/** Returns the part of a domain that names its owner: "acme" for "mail.acme.com". */
export function findOwnerOfDomain(email: string): string | undefined {
  const [names] = /[a-z0-9-.]+(?=\.[a-z]{2,})/i.exec(email.slice(email.indexOf('@') + 1)) ?? [];
  const [last, before] = names?.split('.').reverse() ?? [];
  return (last && shared.has(last) && before) || last;
}
