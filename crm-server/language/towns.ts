import { townNames } from 'definition';

/** Towns without customers. Names of new companies often end with their town. */
const otherTowns =
  'arklow athenry athlone ballina ballinasloe bantry birr buncrana cahersiveen carlow carrick carrigaline cashel castlebar cavan charleville clifden cobh donegal drogheda dundalk ennistymon gorey gort kanturk kenmare kildare killorglin letterkenny longford loughrea macroom maynooth millstreet mitchelstown monaghan mullingar naas navan newbridge newry portlaoise roscommon roscrea sligo swords templemore tullamore wexford wicklow'.split(
    ' ',
  );

const towns = `(?:${[...townNames, ...otherTowns].join('|').toLowerCase()})`;
const townPattern = new RegExp(`^${towns}$`, 'i');

export { towns };
export const isTownName = (name: string): boolean => townPattern.test(name);
