import { foldText } from 'platform';

export interface Company {
  readonly name: string;
  readonly city: string;
}

const legalForms = /\s+(ag|bv|company|co|corp|corporation|gmbh|inc|incorporated|limited|llc|ltd|nv|plc|sa|sarl|srl)$/;

/** Returns the name of a company for searches, without its legal form. */
export function toCompanyName(name: string): string {
  const words = foldText(name)
    .toLowerCase()
    .replace(/[^\p{L}\p{N}]+/gu, ' ')
    .trim();
  return words.replace(legalForms, '') || words;
}

/**
 * Returns the company that a card refers to. If no company has the same name, one matches if its name begins with the
 * card's name, or the card's name with its name. If several match, the city decides. Undefined if in doubt, since a
 * contact with the wrong company is worse than one without a company.
 */
export function matchCompany<Found extends Company>(
  { name, city }: Company,
  found: readonly Found[],
): Found | undefined {
  const wanted = toCompanyName(name);
  const named = found.map((company) => ({ company, own: toCompanyName(company.name) }));
  const same = named.filter(({ own }) => own === wanted);
  const alike = named.filter(({ own }) => own.startsWith(`${wanted} `) || wanted.startsWith(`${own} `));
  const candidates = (same.length > 0 ? same : alike).map(({ company }) => company);
  const inTown = candidates.filter((company) => city !== '' && foldText(company.city) === foldText(city));
  const chosen = inTown.length > 0 ? inTown : candidates;
  return chosen.length === 1 ? chosen[0] : undefined;
}
