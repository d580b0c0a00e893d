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
 * Returns the company that a card refers to. If no company has exactly the name on the card, a company matches if one
 * of the two names begins with the other. If several match, the city decides. Undefined if in doubt, since a contact
 * with the wrong company is worse than one without a company.
 */
export function matchCompany<Found extends Company>(
  { name, city }: Company,
  companies: readonly Found[],
): Found | undefined {
  const cardName = toCompanyName(name);
  const namedCompanies = companies.map((company) => ({ company, companyName: toCompanyName(company.name) }));
  const sameName = namedCompanies.filter(({ companyName }) => companyName === cardName);
  const similarName = namedCompanies.filter(
    ({ companyName }) => companyName.startsWith(`${cardName} `) || cardName.startsWith(`${companyName} `),
  );
  const candidates = (sameName.length > 0 ? sameName : similarName).map(({ company }) => company);
  const inTown = candidates.filter((company) => city !== '' && foldText(company.city) === foldText(city));
  const matches = inTown.length > 0 ? inTown : candidates;
  return matches.length === 1 ? matches[0] : undefined;
}
