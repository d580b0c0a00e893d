import { toPlainMarks } from '../toPlainMarks.ts';

/** A company, and the town where it is. */
export interface CompanyInTown {
  readonly name: string;
  readonly town: string;
  readonly industry: string;
}

/** Parts of companies' names, and their industries, for the words that people use for the company. */
const kinds: Readonly<Record<string, readonly [name: string, industry: string]>> = {
  brewery: ['brew', ''],
  distillery: ['distill', ''],
  dairy: ['dair', 'DAIRY'],
  creamery: ['creamery', 'DAIRY'],
  bakery: ['bakery', 'BAKERY'],
  smokehouse: ['smokehouse', ''],
  poultry: ['poultry', ''],
  mill: ['mill', 'FEED'],
  mills: ['mill', 'FEED'],
  'cheese (?:factory|maker|company|place)': ['cheese', ''],
  'cider (?:factory|maker|company|place)': ['cider', ''],
  'bacon (?:factory|company|place)': ['bacon', ''],
  'meat (?:factory|plant|company)': ['meat', 'MEAT'],
  'fish (?:factory|plant|company|market)': ['fish', 'SEAFOOD'],
};

const fold = (text: string) => toPlainMarks(text).normalize('NFKD').replace(/\p{M}/gu, '').toLowerCase();

/**
 * Replaces words such as "the brewery in Tuam" with the company's name, if there's only one. Its name counts more than
 * its industry: "the dairy in Cahir" is Cahir Dairies, and not Cahir Ice Cream.
 */
export function nameCompaniesInTowns(text: string, companies: readonly CompanyInTown[]): string {
  const towns = [...new Set(companies.map(({ town }) => town).filter(Boolean))].join('|');
  if (!towns) return text;
  const kind = Object.keys(kinds).join('|');
  const described = new RegExp(
    `(?<!\\p{L})(?:the (?<kind>${kind}) (?:over |down |up |out )?in (?<town>${towns})|(?:the )?(?<firstTown>${towns}) (?<lastKind>brewery|distillery|dairy|bakery|mill))(?!\\p{L}|['’]?s? (?:company|group))`,
    'giu',
  );
  return [...text.matchAll(described)].reduce((rest, { 0: words, groups = {} }) => {
    const { town = groups.firstTown ?? '', kind: spoken = groups.lastKind ?? '' } = groups;
    const [name, industry] =
      Object.entries(kinds).find(([each]) => new RegExp(`^(?:${each})$`, 'i').test(spoken))?.[1] ?? [];
    const there = companies.filter((company) => fold(company.town) === fold(town));
    const named = there.filter((company) => name && fold(company.name).includes(name));
    const [only, ...others] = named.length > 0 ? named : there.filter((company) => industry === company.industry);
    return only && others.length === 0 ? rest.replace(words, only.name) : rest;
  }, text);
}
