import { amountWords } from './spokenAmounts.ts';

const jobs =
  'manager|director|buyer|owner|engineer|supervisor|assistant|officer|accountant|foreman|secretary|technician|planner|receptionist|driver|chef|baker|clerk|consultant|ceo|cfo|coo|md';
const job = `(?:head of \\p{Ll}+|(?:(?!(?:the|an?|new|is|our|their|her|his|my)\\b)\\p{Ll}+ ){0,2}(?:${jobs})(?: of \\p{Ll}+)?)`;
const capitalized = "\\p{Lu}[\\p{L}’'&.-]*";
const person = `${capitalized}(?: (?:ó|ní|nic|mac|uí|de|del|della|van|von|der|den|la))*(?: ${capitalized})+`;
const company = `${capitalized}(?: (?:and |& )?${capitalized})*`;

/** Matches requests for a new contact, and statements about somebody whom the user has just met there. */
const newContact = new RegExp(
  `^(?:(?:add|create|save|enter|put|new|make)\\b.*\\bcontact\\b|(?:i |we )?(?:just )?met an? new \\p{Ll}+|(?:there['’]s|there is|they have|they['’]ve got) an? new ${job})(?!.*\\?)`,
  'iu',
);
const phoneNumber = '(?:\\+\\d|0)(?:[\\s()/-]{0,2}\\d){6,}';
/** Words that only connect the details of a contact. */
const connections =
  "add|create|save|enter|put|make|met|new|contact|contacts|guy|man|woman|lady|fella|person|there(?:['’]s)?|they|them|him|it|have|got|an?|the|as|for|to|in|at|from|of|with|is|he|she|(?:s?he|they|who|it)['’](?:s|re|ve)|who|and|i|we|just|his|her|their|number|mobile|cell|phone|e-?mail|address|works|please|called|named|down";

/** Returns a plain request for a new contact whose details are in any order. Undefined if they can't be told apart. */
function toNewContact(text: string): string | undefined {
  if (!newContact.test(text)) return undefined;
  let rest = text;
  const take = (pattern: string, flags = 'u'): string | undefined => {
    const match = new RegExp(`(?<![\\p{L}\\p{N}])${pattern}(?![\\p{L}\\p{N}])`, flags).exec(rest);
    const [words, found = words] = match ?? [];
    if (match && words) rest = `${rest.slice(0, match.index)} , ${rest.slice(match.index + words.length)}`;
    return found;
  };
  const email = take('[\\w.+-]+@[\\w.-]+\\w');
  const isOffice = /\b(?:office|work|landline)\b/i.test(text);
  const phone = take(phoneNumber);
  const position = take(job);
  const employer = take(`(?:at|in|from|with|for) (${company})`);
  const name = take(`(?<!^)(${person})`);
  const firm = employer ?? take(`(?<!^)(${company})`);
  // In "a contact there", only the conversation says where.
  const isElsewhere = !firm && /\bthere\b/i.test(text);
  if (!name || isElsewhere || !(phone || email || position)) return undefined;
  const others = rest
    .replace(new RegExp(`(?<![\\p{L}’'])(?:${connections})(?![\\p{L}’'])`, 'giu'), ' ')
    .split(/[,.:;()–]+|\s-\s/)
    .map((part) => part.trim().replace(/\s+/g, ' '))
    .filter((part) => /\p{L}|\d/u.test(part));
  const details = [position, firm && `at ${firm}`].filter(Boolean).join(' ');
  const number = phone && (isOffice ? `office ${phone}` : phone);
  const separator = position ? ', ' : ' ';
  return `Create a new contact ${[[name, details].filter(Boolean).join(separator), number, email, ...others].filter(Boolean).join(', ')}`;
}

const wish =
  "(?:['’](?:re|s|d)|is|are|was|were|would|have|has)?(?: ?(?:just|now|also|been))* ?(?:want(?:s|ed)?|needs?|needed|looking (?:for|at|to buy)|interested in|after|asked (?:for|about)|asking (?:for|about)|like|thinking (?:of|about))(?: to (?:buy|get|order))?(?: (?:an?|some|the)\\b(?! (?:lot|few)\\b))?";
const sale = '(?<adjectives>(?:(?:new|hot|warm|cool|big|possible) )*)(?<type>lead|deal|opportunity)';
const creation = '(?:create|add|enter|start|open|log|put in|new)';

/** Matches "Youghal Mills are looking for a cold room, put it in as a hot lead" and "Youghal Mills want a cold room, new deal". */
const saleAfterWish = new RegExp(
  `^(?:[^:?,]{3,25}: )?(?<customer>(?!(?:i|we|they|he|she|it)\\b)[^:?,.;]{2,45}?) ?${wish} (?<wish>[^?]+?)[\\s,.;–-]+(?:so |and |please |(?:can|could) you )*(?:(?:put|add|log|enter|save|create|open) (?:it|that|this|them)(?: in| down| up)? as (?:an? )?|(?:an? )?(?=(?:\\p{Ll}+ )?new ))${sale}(?![\\p{L}-])(?<rest>[^?]*)$`,
  'iu',
);
/** Matches the beginning of "deal Youghal Mills, cold room, 35k". */
const bareSale = new RegExp(`^(?<type>[Ll]ead|[Dd]eal|[Oo]pportunity) (?=\\p{Lu}[^?,]+, [^?]*(?:${amountWords}))`, 'u');
const newSale = new RegExp(`^(?:(?:please|just) )*${creation} (?:(?:an?|another) )?${sale}\\b(?=[^?]*$)`, 'iu');

/** Returns a plain request for a new lead or deal that the user describes in sentences. */
function toNewSale(text: string): string | undefined {
  const found = saleAfterWish.exec(text)?.groups;
  if (found) {
    const { customer, wish: product, adjectives = '', type, rest = '' } = found;
    return `Create a new ${adjectives.replace(/new /gi, '')}${type} for ${customer}, ${product}${rest}`;
  }
  if (bareSale.test(text)) return text.replace(bareSale, 'Create a new $<type> for ');
  if (!newSale.test(text)) return undefined;
  const plain = text
    // "A new lead. It's Youghal Mills. They need a cold room."
    .replace(/\s*[.,;:]\s+(?:[Ii]t['’]?s|[Ii]t is|[Tt]hat['’]s|[Tt]his is) (?:for |with |at )?(?=\p{Lu})/u, ' for ')
    .replace(/\s*[.,;:]\s+it['’]?s (?:for|with|at) /iu, ' for ')
    .replace(
      new RegExp(`\\s*[.,;]\\s+(?:and )?(?:they|he|she|who) ?${wish} (?!it\\b|th(?:is|at|em)\\b|to\\b)`, 'iu'),
      ', ',
    )
    .replace(/\s*[.;]\s+(?:the )?(?=(?:budget|value|amount)\b)/iu, ', ');
  return plain === text ? undefined : plain;
}

/** Returns a plain request for a new contact, lead or deal that is described in any word order. Undefined for other utterances. */
export const toNewRecord = (text: string): string | undefined => toNewContact(text) ?? toNewSale(text);
