/*
 * Joins the imported town names and a fixed list into one alternation, built once when the module
 * loads. Two patterns embed it: one tests whether a whole string is a town, the other finds where
 * a dictated company name ends and its town begins. The alternation is also exported, as pattern
 * source rather than a RegExp.
 */
import { townNames } from 'definition';

/** Towns without customers. Names of new companies often end with their town. */
const otherTowns =
  'abbeyfeale abbeyleix achill adare ardee ardfert arklow askeaton athboy athenry athlone athy aughrim balbriggan ballina ballinasloe ballinrobe ballybofey ballybunion ballycastle ballyconnell ballydehob ballyhaunis ballyjamesduff ballymena ballymote ballyshannon ballyvaughan baltinglass banagher bandon bantry belmullet birr blessington bruff bunclody buncrana bundoran cahersiveen cahir cappoquin carlow carndonagh carrick carrickmacross carrickmore carrigaline cashel castlebar castlebellingham castleblayney castleisland castlemartyr castlepollard castlerea castletownbere cavan celbridge charleville claremorris clifden clonakilty clones clonmany cobh collooney cong cootehill corofin courtmacsherry croom crosshaven delgany dingle donegal doolin drogheda dromore dunboyne duncannon dundalk dunfanaghy dungarvan dungloe dunlavin dunmanway dunshaughlin durrow edenderry edgeworthstown elphin enniscorthy enniskerry ennistymon foxford foynes freshford glenamaddy glenbeigh glengarriff gorey gort gortahork granard greystones headford howth inchigeelagh inniscrone kanturk kells kenmare kilbeggan kilcock kilcullen kildare kilkee killala killaloe killorglin killybegs kilmallock kilrush kiltimagh kinvara lahinch leixlip letterkenny lifford lisdoonvarna lismore lisnaskea listowel longford loughrea louisburgh lucan lusk macroom malahide manorhamilton maynooth millstreet mitchelstown moate monaghan monasterevin mountmellick mountrath moville moycullen muinebeag mullingar naas navan newbridge newry nobber oldcastle omagh oranmore oughterard portarlington portlaoise portlaw portmarnock portrush portumna ramelton rathangan rathcoole rathdrum rathfarnham rathkeale ratoath roscommon roscrea rosslare roundstone scariff schull skerries skibbereen sligo sneem spiddal strabane stradbally strandhill strokestown swords tallaght tarbert templemore thomastown thurles timoleague tinahely tobercurry tramore tubbercurry tulla tullamore tullow urlingford waterville westport wexford wicklow youghal'.split(
    ' ',
  );

/**
 * Lower case matters to the company pattern below, which has no "i" flag. The group has no word
 * boundaries, so each pattern must add its own: "carrick" alone would also match the start of
 * "carrickmacross".
 */
const towns = `(?:${[...townNames, ...otherTowns].join('|').toLowerCase()})`;
const townPattern = new RegExp(`^${towns}$`, 'i');

export { towns };
/**
 * Ignores case but needs the entire string to match, so surrounding spaces make it false.
 */
export const isTownName = (name: string): boolean => townPattern.test(name);

/** Matches the end of a dictated "new customer burren smokehouse lisdoonvarna", before the town. */
const townOfCompany = new RegExp(
  `(?<=^\\p{L}?[^\\p{Lu},]*\\b(?:account|customer|client|prospect|company)\\b(?: (?!(?:in|from|near|at|of|called|named)\\b)[\\p{Ll}\\d’'&-]+){2,}) (?=${towns}(?:[\\s.!]*$|,? (?:phone|mobile|tel|number|email|contact|they|it)(?!\\p{L})))`,
  'u',
);
/**
 * Only the space before the town is replaced, as the rest of the pattern is lookaround. "New
 * client murphy foods sligo, phone 021" becomes "New client murphy foods in sligo, phone 021". At
 * least two words must stand between "client" and the town, so "new client murphy sligo" stays as
 * it is, as does text with a capital after its first letter or a comma before the town.
 */
export const withTownOfCompany = (text: string): string => text.replace(townOfCompany, ' in ');
