/** English only, like the assistant. */
const personalPronouns: readonly string[] = ['he', 'she', 'him', 'her', 'his', 'hers'];

/** Whether a word such as "her" can only refer to a person. "Them" can also be a company. */
export const isPersonal = (pronoun: string | undefined): boolean =>
  pronoun !== undefined && personalPronouns.includes(pronoun.toLowerCase());
