/*
 * Guesses from a first name whether "him" or "her" can refer to a person. Two fixed word lists
 * become sets, and a lookup in them gives true, false or undefined. The pronoun check rejects a
 * name only if the lists contradict the pronoun, so an unlisted name fits either one.
 */
import { foldText } from 'platform';
import { isFeminine, isGendered } from './pronouns.ts';

/** Common first names of women, and of men. Names that both have are left out. */
const women = `
  agnieszka aine aisling alice amelia ana anita anna annabel anne aoife barbara beata bridget brigid caroline catherine
  charlotte chloe christine ciara claire clodagh daria deirdre diana dorota eileen elaine elena elizabeth ella emily emma
  eva ewa fatima fiona georgia geraldine gloria grace grainne hannah helen helena ines ingrid irene isabel ivana iwona
  jane janet jennifer jessica joan joanna josephine julia julie karen katarzyna kate katherine laura lena linda lisa louise
  lucia lucy madeleine magda maire maria marie marta martha mary maura michelle monica monika nadia natalia natasha niamh
  nora nuala olga olivia orla patricia paula pauline rachel rebecca roisin rosa rosemary ruth sandra sara sarah sheila
  sinead siobhan sofia sophie susan svetlana sylvia teresa therese una valentina vera victoria yvonne zofia
`;
const men = `
  adam adrian ahmed alan albert alexander alfred andrew andrzej anthony antonio arthur barry benjamin bernard boris brendan
  brian carlos charles christopher ciaran colin colm conor cormac daniel david declan denis dermot diarmuid dmitri donal
  douglas eamon edward emmet enda eoin eric ernest fergal fernando finbarr francisco frank fred gareth gavin geoffrey george
  gerard giovanni gordon graham gregory hans harry henry hugh ian igor ivan jack jacob jakub james jarlath jason jerome john
  jonathan jorge jose joseph juan karl keith kenneth kevin kieran krzysztof lars leonard liam lorcan luca luis marco marcus
  marek mario mark martin matthew michael miguel mohammed neil niall nicholas nigel oisin oliver oscar owen padraig patrick
  paul pawel pedro peter philip piotr raymond richard robert roger ronan rory ryan sean seamus sergei simon stefan stephen
  stewart tadhg terence thomas timothy tomasz victor vincent walter william
`;

/**
 * The lists and the looked-up name go through the same folding, so that they compare equal. The
 * trim matters: the templates start and end with a line break, which would otherwise put an empty
 * string in both sets and make an empty name count as a woman's.
 */
const [womensNames, mensNames] = [women, men].map((names) => new Set(foldText(names).trim().split(/\s+/)));

/** Whether a first name is that of a woman. Undefined for other names. */
export function isWomansName(fullName: string): boolean | undefined {
  // Only the part before the first space or hyphen counts, so "Anne-Marie Byrne" is looked up as
  // "anne".
  const [name = ''] = foldText(fullName).split(/[\s-]/);
  // The women's set is asked first, so a name added to both lists would count as a woman's.
  return womensNames?.has(name) ? true : mensNames?.has(name) ? false : undefined;
}

/** Whether "him" or "her" can mean somebody with this name. */
export const canBeCalled = (fullName: string | undefined, pronoun: string | undefined): boolean =>
  fullName !== undefined && (!isGendered(pronoun) || isWomansName(fullName) !== !isFeminine(pronoun));
