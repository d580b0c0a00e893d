import type { Row } from '../../../model/row.ts';
import type { IBotResponse } from '../../contract/botResponse.ts';
import { withoutWords } from '../../language/entities.ts';
import { findAccountsIn } from '../../request/search.ts';

const addressName = 'Address';
const cityName = 'City';

/** Matches the town after the name of a new company, as in "Moyne Ices in Cork", "Moyne Ices, Cork" or "Moyne Ices (Cork)". */
const townPattern =
  /^(?<before>[\s,;.]*(?:(?:who|they|it|which)(?:['’](?:re|s)| are| is) )?(?:based |located )?(?<preposition>in |from |near |\()?)(?<town>(?:Co\.? |County )?\p{Lu}[\p{L}’'-]+(?: \p{Lu}[\p{L}’'-]+)*)(?=[\s,.;!)]|$)/u;

/**
 * Adds an address with the town that the user has said to a new account. Returns the analysis without the town. Without a
 * preposition, only names of places with other accounts are towns.
 */
export async function fillTown(row: Row, answer: IBotResponse): Promise<IBotResponse> {
  const name = String(row.getPrimaryDisplayAttributeName() ?? '');
  const type = row.getDefinition().getTypeDefinition();
  const isOwnField = type.getAttribute(cityName)?.updatable === true;
  const hasAddress = type.children.get(addressName)?.getAttribute(cityName) !== undefined;
  const start = answer.query.indexOf(name);
  const nameEnd = start + name.length;
  const { before = '', preposition, town } = townPattern.exec(answer.query.slice(nameEnd))?.groups ?? {};
  if (!name || start < 0 || !town || !(isOwnField || hasAddress)) return answer;
  if (!preposition && !(await findAccountsIn(town))) return answer;
  if (isOwnField) row.put(cityName, town);
  else {
    const address = row.getChildRow(addressName, row.addNewChildRow(addressName));
    if (address) address[cityName] = town;
  }
  return withoutWords(answer, nameEnd, nameEnd + before.length + town.length);
}
