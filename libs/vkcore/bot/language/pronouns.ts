/** English only, like the assistant. */
const personalPronouns: readonly string[] = ['he', 'she', 'him', 'her', 'his', 'hers'];
const neuterPronouns: readonly string[] = ['it', 'its'];

/** Whether a word such as "her" can only refer to a person. "Them" can also be a company. */
export const isPersonal = (pronoun: string | undefined): boolean =>
  pronoun !== undefined && personalPronouns.includes(pronoun.toLowerCase());

/** Whether a word such as "it" can't refer to a person. */
export const isNeuter = (pronoun: string | undefined): boolean =>
  pronoun !== undefined && neuterPronouns.includes(pronoun.toLowerCase());
