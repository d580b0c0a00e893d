import { isPlainQuestion } from './plainQuestions.ts';
import { amountWords } from './spokenAmounts.ts';
import { isTownName } from './towns.ts';

export const firmWords =
  'foods?|bakery|bakeries|bakers|bakehouse|dairy|dairies|creamery|meats?|mills?|farms?|hotel|inn|lodge|guesthouse|bistro|tavern|resort|seafoods?|fish|shellfish|oysters|ltd|limited|group|brothers|bros|sons|co-?op|logistics|transport|haulage|cheese|cider|brewery|brewing|distillery|distillers|smokehouse|restaurant|caf[eé]|shop|stores|market|hall|poultry|catering|butchers|company|inc|plc|supplies|biologics|pharma|labs|engineering|pub|school|hospital|clinic|club|solutions|industries|produce|ice cream|cold storage|feed|cake|pies|bread|deli|fisheries';
const productWords =
  'rooms?|heaters?|curtains?|alarms?|lights?|sensors?|coils?|cabinets?|chillers?|freezers?|doors?|machines?|compressors?|upgrades?|plans?|contracts?|retrofit|recovery|monitoring|panels?|seals?|cooling|refrigeration|units?|systems?|tanks?|racks?|racking|ovens?|fridges?|dryers?|drying|evaporators?|controls|cold store|bays?|pumps?|exchange|replacement|repairs?|maintenance|service|visitor|enquiry|inquiry|request';
export const endsWithFirm = new RegExp(`(?<!\\p{L})(?:${firmWords})$`, 'iu');
/** Ordinary words such as "cold storage", which are no company on their own. */
const onlyFirmWords = new RegExp(`^(?:${firmWords})(?: (?:${firmWords}))*$`, 'iu');
const endsWithProduct = new RegExp(`(?<!\\p{L})(?:${productWords})$`, 'iu');
const customerAndProduct = new RegExp(
  `^(.+? (?:${firmWords})(?: (?:${firmWords}))*) (.+ (?:${productWords})|(?:${productWords}))$`,
  'iu',
);
/** Names that the CRM knows have capitals, unlike the "cold storage" in "Tralee Cider cold storage upgrade". */
const knownFirmAndProduct = new RegExp(
  `^((?:\\p{Lu}[\\p{L}’'&.-]* (?:and )?)*\\p{Lu}[\\p{L}’'&.-]*(?<=(?<!\\p{L})(?:${firmWords.replace(/(?<=^|\|)\p{Ll}/gu, (letter) => letter.toUpperCase())}))) (\\p{Ll}.* (?:${productWords}))$`,
  'u',
);
const productAndCustomer = new RegExp(`^(.* (?:${productWords})) (.+ (?:${firmWords}))$`, 'iu');
const frequentProducts =
  'heat recovery|blast (?:chillers?|freezers?)|cold rooms?|freezer retrofit|compressor exchange|service (?:plan|contract)|temperature monitoring|loading bay doors?|remote alarms?|ice machines?';
/** Matches the gap after a customer that is named by one word. */
const customerWithoutFirm = new RegExp(
  `(?<=\\b(?:deal|lead|opportunity) (?:(?:for|with|at) )?(?!(?:an?|the|another|some|any|more|new|big|small|large|hot|warm|cool|for|with|at|of|on|about|their|our|his|her|my|two|three|four|five|six|seven|eight|nine|ten|twelve)\\b)\\p{L}{4,}) (?=(?:${frequentProducts})(?!\\p{L}))`,
  'iu',
);
/** Matches a person and their firm, as in "Paddy Burke Burke Meats Athenry" or "Tom Carey Carey's Deli". */
const ownerAndFirm = new RegExp(
  `^(?<owner>\\p{L}+ (?!(?:and|of)\\b)(?<surname>\\p{L}+)) (?<firm>\\p{L}[\\p{L}’']* (?:\\p{L}+ )?(?:${firmWords})|\\k<surname>(?:['’]?s)? \\p{L}+)(?: (?<town>\\p{L}+))?$`,
  'iu',
);
const particles = 'o|mc|mac|de|ni|ní|nic|van|von|der|la|fitz|ó';
/** Matches a firm and somebody who works there, as in "Glandore Inn Peter Hayes the owner". */
const firmAndPerson = new RegExp(
  `^(?<firm>\\p{L}.*? (?:${firmWords})) (?<person>\\p{L}+ (?:(?:${particles}) )?(?!(?:and|of)\\b)[\\p{L}’'-]+)(?:,? (?:(?:is|he['’]?s|she['’]?s) )?(?<job>(?:the|their) .+))?$`,
  'iu',
);
/**
 * The same without a word such as "inn", as in "Castletown Butter Siobhan Casey". The name has to be a frequent one.
 */
const otherFirmAndPerson = /^(?<firm>\p{L}[\p{L}’']+(?: [\p{L}’']+)?) (?<person>\p{L}+ [\p{L}’'-]+)$/u;
/** Frequent first names, which distinguish people from companies. */
export const beginsWithFirstName =
  /^(?:a(?:dam|idan|ine|isling|lan|lex|na|ndrew|ngela|nn?a?|nne|nthony|oife)|b(?:arry|en|ernie|ill(?:y|ie)?|ob(?:by)?|rendan|rian|ridget)|c(?:aoimhe|aroline|atherine|hris|iara|iar[aá]n|laire|olm|onor)|d(?:amien|an(?:ny)?|avid|eclan|enis|ermot|onal)|e(?:amon|d|imear|ileen|lena|mma|oin|ric)|f(?:ergal|intan|iona|rank)|g(?:abriel|ary|eorge|er|erard|erry|r[aá]inne|race)|h(?:annah|elen|ugh)|ian|j(?:ack|ames|ane|ason|ean|enny|erry|im|immy|oan|oe|ohn|ose|ulie)|k(?:aren|ate|athleen|atie|en|evin)|l(?:aura|iam|inda|isa|ouise|ucy|uke)|m(?:aeve|argaret|maria|ark|artin|ary|ary|att|aura|ichael|ick|ike|ona)|n(?:eil|iall|iamh|ick|oel|ora|uala)|o(?:isin|is[ií]n|rla|wen)|p(?:addy|[aá]draig|at|atricia|atrick|aul|eter|hil)|r(?:achel|ichard|ita|ob|obert|[oó]is[ií]n|onan|ory|uth)|s(?:am|arah|ean|e[aá]n|eamus|heila|haron|imon|in[eé]ad|iobh[aá]n|tephen|teve|usan)|t(?:adhg|eresa|heresa|im|om|ommy|ony)|una|v(?:era|incent)|will(?:iam)?|wendy)(?: |$)/iu;
const hasAmount = new RegExp(`${amountWords}|\\d{4,}|\\d[.,]\\d{3}`, 'iu');
const firmVerb = /^(?:they|want|need|are|have)\b/i;
const fullName = new RegExp(
  `^(?!(?:for|with|at|from|in|the|an?|new|second) )(?:mr |mrs |ms )?\\p{L}[\\p{L}’'-]+(?: (?:${particles}))* \\p{L}[\\p{L}’'-]+$`,
  'iu',
);

const number = '\\d+|two|three|four|five|six|seven|eight|nine|ten';
const noName = `(?!(?:the|an?|some|new(?! ross)|another|second|him|her|them|it|that|this|his|their|our|my|about|around|next|january|february|march|april|may|june|july|august|september|october|november|december|spring|summer|autumn|winter|${number})(?!\\p{L}))(?=\\p{L})`;
const pronoun = '(?:they|he|she|who|we|it|that)';
const adverbs = '(?:is|are|was|were|have|has|been|just|now|also|really|might|may|could|would|will|probably|currently)';
const event =
  '(?:\\p{L}+ )?(?:web ?site|web|internet|show|fair|mart|expo|conference|dinner|match|event|phone call|referral|recommendation|campaign)';
const verb =
  'want(?:s|ed|ing)?|needs?|needed|could do with|looking (?:for|at|to buy)|interested (?:in|for)|after|talking about|ask(?:ed|ing) (?:for|about)|likes?|thinking (?:of|about)|go for|on for|keen on|up for|in the market for';

const productAfterAmount = new RegExp(
  `^(?<amount>(?:${amountWords}|[€$£]?\\d{4,}|[€$£]?\\d{1,3}(?:[.,]\\d{3})+)(?: euros?)?) (?:for (?:an? |the )?)?(?<thing>\\p{L}[\\p{L} -]+)$`,
  'iu',
);

/** Beginnings of the parts of a description, such as "from Castle Foods" or "looking for a cold room". */
const beginnings = Object.entries({
  source: `(?:(?:i |we )?met (?:(?:them|him|her) )?)?(?:from|via|through|at|off|on) (?:the|an?|our) ${event}(?!\\p{L})`,
  detail:
    `(?=(?:(?:with an? |the |their )?(?:budget|value|amount|price)(?: is| of)? |worth |about |around |roughly |maybe |say |at |for |of |like )*(?:${amountWords}|[€$£]\\d[\\d.,]*|\\d{4,}|\\d{1,3}(?:[.,]\\d{3})+)(?![\\p{L}\\p{N}]))` +
    '|(?=(?:call|ring|reach|text) (?:him|her|them) (?:on|at) )|(?=(?:budget|amount|value|price(?= is| of| \\S*\\d)|probability|chance|rank|worth|hot|warm|cool|(?:should |(?:expected |due |likely )?to |will )?clos(?:es?|ing)|(?:his|her|their) (?:mobile|phone|number|e-?mail)|mobile|phone|\\+?\\d[\\d ]{6,}|\\S+@\\S+)(?!\\p{L}))',
  contact: `(?:(?:the|their|main|and|my|his|her) )*(?:contact(?: (?:person|name))?(?: there)?(?:['’]s| is| will be|:)?|(?:owner|boss|buyer|name)(?:['’]s| is|:)|(?:i )?(?:met|spoke (?:to|with)|talked to|saw|ask for)) ${noName}`,
  someone: `(?:(?:an?|the) (?:guy|man|woman|lady|fella|fellow|lad|chap|girl|bloke|person)(?: there)?(?: called| named| by the name of)?|(?:guy|man|woman|lady|fella|lad) (?:called|named))(?!\\p{L})`,
  title: '(?=(?:called|named|titled) )',
  wish: `(?:(?:says|said|reckons|mentioned|tells me|told me|was saying)(?: that)? )?(?:(?:and|but) )?(?:${pronoun}(?:['’](?:re|s|d|ve))? )?(?:${adverbs} )*(?:${verb})(?: to (?:buy|get|order)| to(?= (?:replace|upgrade|renew|extend|install|expand|change|modernize|rent|lease|test)\\b))?(?: (?:an? |the |some )?(?:price|quote|quotation|prices|pricing)s? (?:on|for))? (?!(?:it|that|this|them|to|him|her|me|us)(?!\\p{L}))(?=\\S)`,
  product: `(?:for|about|it['’]?s|it is) (?=(?:an?|some|the|new(?! ross)|another|${number}) (?!(?:hundred|thousand|million|grand|quarter)))`,
  company: `(?:(?:the |their )?(?:company|customer|firm)(?: name)?(?: is|:)|(?:${pronoun}(?:['’](?:s|re)| is| are)? )?(?:works? )?(?:(?:over|out|down|up) )?(?:for|with|at|from)|(?<!\\b(?:end|middle|start|beginning|kind|lot|out) )of|it['’]?s|it is) ${noName}`,
  town: `(?:(?:they|it|who|which)(?:['’](?:re|s)| are| is) )?(?:based |located )?(?:over |out |down |up )?(?:in|near|outside) ${noName}`,
  remark: `(?=no (?:price|budget|date|rush|hurry|details)(?!\\p{L})|(?:they|he|she|we|it)(?:['’](?:ll|ve|d)| (?:wants?|needs?|will|have|has|had|can|said|says|saw|are|is)) \\p{L})`,
}).map(([kind, pattern]) => [kind, new RegExp(pattern, 'iuy')] as const);

interface Part {
  readonly kind: string;
  readonly words: string;
  /** Words before the part that say what it is, such as "they want". */
  readonly cue: string;
}

const separators = '[\\s,.;:–-]';
const trimPattern = new RegExp(`^${separators}+|(?:${separators}| and$)+$`, 'gu');

/**
 * Divides a description at commas and before words such as "from" or "wants". Parts without such a word have no kind.
 */
function splitDescription(text: string): readonly Part[] {
  const parts: Part[] = [];
  let [kind, cue, start] = ['', '', 0];
  const hasFirm = () => parts.some((part) => part.kind === 'company' && endsWithFirm.test(part.words));
  const add = (end: number) => {
    const words = text
      .slice(start, end)
      .replace(trimPattern, '')
      .replace(/ (?:rang|called|phoned|e-?mailed|got in touch|contacted us|was on)$/i, '');
    // "In Gort Tommy Burke wants a cold room"
    const [, place = '', person = ''] = (kind === 'town' && /^(\p{L}+) (.+)$/u.exec(words)) || [];
    if (fullName.test(person) && beginsWithFirstName.test(person)) {
      parts.push({ kind, words: place, cue }, { kind: 'contact', words: person, cue: '' });
      return;
    }
    // "In Thurles beer cooling system"
    if (place && isTownName(place) && endsWithProduct.test(person)) {
      parts.push({ kind, words: place, cue }, { kind: 'product', words: person, cue: '' });
      return;
    }
    // "For the Hibernian Hotel Mallow"
    const [, hotel = ''] = (kind === 'product' && /^the (.+)$/iu.exec(words)) || [];
    const [, hotelName = '', hotelTown = ''] = /^(.+) (\p{L}+)$/u.exec(hotel) ?? [];
    const isHotelInTown = endsWithFirm.test(hotelName) && isTownName(hotelTown);
    if ((isHotelInTown || (endsWithFirm.test(hotel) && hotel.includes(' '))) && !hasFirm()) {
      parts.push({ kind: 'company', words: isHotelInTown ? hotelName : hotel, cue });
      if (isHotelInTown) parts.push({ kind: 'town', words: hotelTown, cue: '' });
      return;
    }
    // "Paddy Burke Burke Meats Athenry"
    const { owner = '', firm: ownFirm = '', town: ownTown = '' } = (!kind && ownerAndFirm.exec(words)?.groups) || {};
    if (ownFirm && beginsWithFirstName.test(owner)) {
      parts.push({ kind: 'company', words: ownFirm, cue }, { kind: 'contact', words: owner, cue: '' });
      if (ownTown) parts.splice(-1, 0, { kind: 'town', words: ownTown, cue: '' });
      return;
    }
    const {
      firm: employer = '',
      person: employee = '',
      job = '',
    } = ((kind === '' || kind === 'company') &&
      (firmAndPerson.exec(words) ?? (beginsWithFirstName.test(words) ? null : otherFirmAndPerson.exec(words)))
        ?.groups) ||
    {};
    if (beginsWithFirstName.test(employee) && !endsWithFirm.test(employee) && !endsWithProduct.test(employer)) {
      parts.push({ kind: 'company', words: employer, cue }, { kind: 'contact', words: employee, cue: '' });
      if (job) parts.push({ kind: 'detail', words: job, cue: '' });
      return;
    }
    // "Moran Meats Clonmel"
    const [, beforeTown = '', town = ''] = /^(.+) (\p{L}+)$/u.exec(words) ?? [];
    if ((kind === '' || kind === 'company') && endsWithFirm.test(beforeTown) && isTownName(town)) {
      parts.push({ kind: 'company', words: beforeTown, cue }, { kind: 'town', words: town, cue: '' });
      return;
    }
    // "Westport Mills grain dryer", "compressor upgrade Tralee Cider"
    const [, firm, product] = knownFirmAndProduct.exec(words) ?? customerAndProduct.exec(words) ?? [];
    const [, firstProduct, lastFirm] = kind ? [] : (productAndCustomer.exec(words) ?? []);
    if ((kind === 'company' || (!kind && !hasFirm())) && firm && product)
      parts.push({ kind: 'company', words: firm, cue }, { kind: 'product', words: product, cue: '' });
    else if (firstProduct && lastFirm && !hasFirm())
      parts.push({ kind: 'company', words: lastFirm, cue }, { kind: 'product', words: firstProduct, cue: '' });
    else if (words) parts.push({ kind: kind === 'town' && endsWithFirm.test(words) ? 'company' : kind, words, cue });
  };
  for (const { 0: gap, index } of text.matchAll(/^|[,.;:–-]*\s+/gu)) {
    const next = index + gap.length;
    const [newKind = '', pattern] =
      beginnings.find(([, each]) => {
        each.lastIndex = next;
        return each.test(text);
      }) ?? [];
    const isDivided = /[,.;:–-]/.test(gap);
    // "A walk in fridge"
    const [place = ''] = /^\p{L}+/u.exec(text.slice(pattern?.lastIndex)) ?? [];
    const isInProduct =
      newKind === 'town' &&
      (['wish', 'product', 'title'].includes(kind) || /\b(?:walk|drive|reach)$/i.test(text.slice(0, index))) &&
      !isTownName(place);
    // In "Peter Hayes wants a cold room for fish", the last word isn't the customer.
    const [purpose = ''] = /^[^,.;:]*/.exec(text.slice(pattern?.lastIndex)) ?? [];
    const isPurpose =
      newKind === 'company' &&
      kind === 'wish' &&
      /^for /i.test(text.slice(next)) &&
      (onlyFirmWords.test(purpose.trim()) || /^\p{Ll}+$/u.test(purpose.trim())) &&
      (parts.some((part) => !part.kind) || /^(?:they|he|she)\b/i.test(cue));
    // In "a cold room for botanicals" after the customer, and in "worth about 40k", the part continues.
    const continues =
      isInProduct ||
      isPurpose ||
      (newKind === kind && kind !== 'company') ||
      (['wish', 'product', 'title'].includes(kind) && newKind === 'product') ||
      (newKind === 'company' && hasFirm());
    if (next < start || (!isDivided && (!newKind || continues))) continue;
    add(index);
    const end = pattern?.lastIndex ?? next;
    if (newKind === 'source') {
      // "Off the website"
      const words = text
        .slice(next, end)
        .replace(/^(?:off|via|through|on|at) (?:the |our )?(?=web)/i, 'from the ')
        .replace(/^.*\b(?:from|at|off|on|via) (?:the|an?|our) (?:trade )?(?:show|fair|expo)$/i, 'from the trade fair');
      parts.push({ kind: newKind, words, cue: '' });
    }
    [kind, cue, start] = [{ source: '', someone: 'contact' }[newKind] ?? newKind, text.slice(next, end), end];
  }
  add(text.length);
  return parts;
}

/** Writes a dictated name with its capitals: "rita o shea" becomes "Rita O’Shea". */
export const writeName = (name: string): string =>
  /\p{Lu}/u.test(name)
    ? name
    : name
        .replace(/(?<![\p{L}’'])(?!(?:van|von|der|de|la|and|of)(?!\p{L}))\p{L}/gu, (letter) => letter.toUpperCase())
        .replace(/(?<!\p{L})O (?=\p{Lu})/gu, 'O’')
        .replace(/(?<!\p{L})O['’]\p{Ll}/gu, (letters) => letters.toUpperCase())
        .replace(/(?<!\p{L})(Ma?c|Fitz) (?=\p{Lu})/gu, '$1');

/**
 * Returns the details of a new lead or deal in the usual order: customer, town, contact, product, others. Undefined if
 * they can't be told apart. `context` is the customer in "a deal there" or "a lead for them".
 */
function describeSale(text: string, isRequest: boolean, context?: string): string | undefined {
  const found: Record<string, string> = {};
  const details: string[] = [];
  const parts = splitDescription(text);
  const isCustomer = (index: number) => {
    const { kind, words = '' } = parts[index] ?? {};
    if (kind === 'company') return !endsWithProduct.test(words);
    const isFirm = endsWithFirm.test(words) && !onlyFirmWords.test(words);
    return kind === '' && (isFirm || parts[index + 1]?.kind === 'town');
  };
  const customers = parts.filter((_, index) => isCustomer(index));
  for (const [index, part] of parts.entries()) {
    const { kind, words } = part;
    const next = parts[index + 1];
    const isProduct = endsWithProduct.test(words);
    // "Tom from Moran Meats"
    const isFirstName = /^\p{L}+$/u.test(words) && beginsWithFirstName.test(words);
    // "John Joe Moran"
    const hasTwoFirstNames =
      beginsWithFirstName.test(words) &&
      /^\p{L}+ \p{L}+ [\p{L}’' ]+$/u.test(words) &&
      beginsWithFirstName.test(words.slice(words.indexOf(' ') + 1));
    const isName = (fullName.test(words) || isFirstName || hasTwoFirstNames) && !isProduct && !endsWithFirm.test(words);
    const isBeforeProduct = next?.kind === 'wish' || (next?.kind === '' && endsWithProduct.test(next.words));
    // "Kate Nolan wants a cold room", but not "Larkin Logistics want a cold room"
    const isPerson =
      isName &&
      !found.person &&
      (beginsWithFirstName.test(words) ||
        isCustomer(index + 1) ||
        (isBeforeProduct && (customers.length > 0 || !firmVerb.test(next.cue))));
    const isUnknownFirm =
      customers.length === 0 && !context && !isProduct && ['wish', '', 'contact'].includes(next?.kind ?? '-');
    const isTown = found.company !== undefined && found.company === parts[index - 1]?.words && /^\p{L}+$/u.test(words);
    let meaning = kind;
    if (kind === 'contact' || (isName && customers.length > 1 && part === customers[0])) meaning = 'person';
    else if (isCustomer(index)) meaning = 'company';
    else if (!kind && isPerson) meaning = 'person';
    else if (!kind && isUnknownFirm && !found.company) meaning = 'company';
    else if (!kind && isTown && next && next.kind !== 'detail') meaning = 'town';
    else if (['', 'wish', 'company'].includes(kind)) meaning = 'product';
    // The second wish in "they want a cold room, the CEO needs references" is only a remark.
    if (['detail', 'source', 'remark'].includes(meaning) || found[meaning])
      details.push(kind === 'wish' ? part.cue + words : words);
    else found[meaning] = words;
  }
  // "A deal for Cahir Dairies, thirty thousand loading bay doors"
  const withoutPreposition = (detail = '') => detail.replace(beforeValue, '');
  const valued = found.product ? -1 : details.findIndex((each) => productAfterAmount.test(withoutPreposition(each)));
  const { amount, thing = '' } = productAfterAmount.exec(withoutPreposition(details[valued]))?.groups ?? {};
  if (amount && endsWithProduct.test(thing)) {
    found.product = thing;
    details[valued] = amount;
  }
  const { company, town, person, product, title } = found;
  const customer = company ?? person;
  const isDescription =
    isRequest ||
    parts.some(({ kind, words }) => /^(?:wish|source)$/.test(kind) || (kind === 'product' && /^an? /i.test(words))) ||
    details.some((each) => hasAmount.test(each));
  // "New lead, they want a cold room"
  const isForThem = !customer && parts.some(({ cue }) => /^they\b/i.test(cue));
  const owner = context ?? (isForThem ? 'for them' : undefined);
  if (title || !isDescription || !(customer ?? (owner && product))) return undefined;
  return [
    customer ? `for ${writeName(customer)}${town ? ` in ${writeName(town)}` : ''}` : owner,
    company && person && `contact ${writeName(person)}`,
    product?.replace(/^(?:an?|some|the|to) /i, ''),
    ...details.map((detail) => detail.replace(beforeValue, '')),
  ]
    .filter(Boolean)
    .join(', ');
}

const month =
  '(?:(?:the )?(?:end|middle|start) of |mid )?(?:january|february|march|april|may|june|july|august|september|october|november|december)(?!\\p{L})';
const closing =
  /[\s,]+(?:(?:it|that|we)(?:['’]ll)? )?(?:(?:expected|planned|likely|due|should|will|would|might|could|to|hopefully|probably) )*(?:close|closes|closing)(?: date)?(?: is| will be)?(?: on)?[\s,]+(?=(?:the |in |by |at |around |before |next |this |early |late |mid |end |start |\p{L}+day\b|tomorrow|january|february|march|april|may|june|july|august|september|october|november|december|\d))/giu;
const amountBeforeType = new RegExp(
  `^(?<request>(?:\\p{L}+ ){0,3}?an?) (?<amount>${amountWords}|\\d{4,}|\\d[.,]\\d{3}|\\d{1,3}(?:,\\d{3})+)(?: euros?)? (?<type>lead|deal|opportunity) (?:with|for|at) (?<description>[^?]+)$`,
  'iu',
);
const type = '(?<adjectives>(?:(?:new|hot|warm|cool|big|possible|potential) )*)(?<type>lead|deal|opportunity)';
const saleAtStart = new RegExp(
  `^(?<request>(?:(?:i|we)(?:['’]ve| have)? |(?:and|so|ok(?:ay)?) )*(?:just )?(?:(?:got|get|have|thinking (?:of|about)|create|add|enter|start|open|log|make|put in|set up|need|there['’]s|there is|there (?:might|may|could) be) )?(?:me )?(?:an? |another )?${type})(?: for me)?(?<context> (?:here|there|(?:for|with) (?:him|her|them|it)))?(?<separator>[,:;.–-]+ | )(?<description>[^?]+)$`,
  'iu',
);
const saleAtEnd = new RegExp(
  `^(?<description>[^?]{8,}?)[\\s,.;–-]+(?:so |and |then |please |just |let['’]?s |(?:can|could) you )*(?:(?<!\\b(?:an?|the|any|no|my|our|their) )(?:make|put|stick|pop|throw|open|start|create|add|enter|log|save|set up)(?: in)? (?:(?:it|that|this|him|her|them)(?: in| down| up)?(?: as)? )?(?:an? |(?<=\\b(?:create|enter|add|start|set up) )the )?|(?:an? )?(?=new |hot )|(?<=[.!] )(?=(?:lead|deal)[\\s.!]*$)|(?<=(?:${productWords}) )(?=(?:lead|deal)[\\s.!]*$))${type}(?![\\p{L}-])(?: (?:for|out of|from|on|about|with) (?:it|that|this|him|her|them))?(?:,? (?:an? )?(?<rank>hot|warm|cool)(?: one)?)?(?<rest>[^?]*?)(?: please| thanks)*[\\s.!?]*$`,
  'iu',
);
/** Matches what precedes the customer in "the lads in Ennis Oysters want …" or "I just met a guy named …". */
const introduction =
  /^(?:(?:hey|so|ok(?:ay)?|and|well|right|i|we|just|was|have)[\s,]+)*(?:(?:met|saw|ran into|bumped into|(?:got )?(?:talking|chatting) (?:to|with)|spoke (?:to|with)|talked to) (?=an? )|(?:received|got|had) an? (?:enquiry|inquiry|request|call|e-?mail) from |(?:the )?(?:lads|guys|people|crowd|boys|girls|folks|team) (?:over |down |up |out )?(?:in|at|from) |got a tip|[^,]{3,40} (?:referred (?:me|us) to|gave me a name|recommended|told me about|put me on to))?[\s,:]*/iu;
/** Matches the words before an amount or phone number that are no part of the value. */
const beforeValue =
  /^(?:(?:with an?|call|ring|reach|text|him|them|on|the|their|his|her|budget|value|amount|price|worth|mobile|phone|number|is|of|about|around|roughly|maybe|say|at|for|like) )+(?=\S*\d|(?:an?|half|\p{L}+(?: \p{L}+)*) (?:hundred|thousand|grand|million))/iu;
const changeWords =
  /^update\b|(?<!\p{L})(?:is|was|now|closed|went|goes|moved|slipped|gone|has|up to|down to)(?!\p{L})/iu;
const isCreation = /\b(?:create|add|enter|log|put in|set up|new|got)\b|\b(?:start|open|make) (?:me )?an?\b/i;

/** Matches statements such as "Tralee Bakehouse are looking for a quote on a blast chiller". */
const statedWish = new RegExp(
  `^(?:(?:and|so|ok|hi)[\\s,]+)*(?:(?:an?|some) (?:man|woman|guy|lady|fella|lad|girl|person)(?: (?:from|at|in) )?(?<visitor>[^?]{4,}?)|(?<firm>[^?,.;:]{4,50}?)) (?:${adverbs} )*(?:${verb})(?: to (?:buy|get|order))? (?:an? |the |some )?(?:price|quote|quotation)?s?(?: (?:on|for) )?(?<thing>[^?]{4,})$`,
  'iu',
);

/**
 * Returns a plain request for a new deal, or a new lead if users mention no amount. They only state that a company
 * wants a product.
 */
function toStatedSale(text: string): string | undefined {
  const { firm = '', visitor = '', thing = '' } = statedWish.exec(text)?.groups ?? {};
  const product = new RegExp(`(?<!\\p{L})(?:${productWords})(?!\\p{L})`, 'iu');
  // "Tom Moran from Moran Meats in Ballina wants a price for a blast chiller"
  const [, employer = firm] =
    /^\p{L}+ \p{L}+(?: \p{L}+)? (?:from|at|with|of) ([^?]+?)(?: in \p{L}+)?$/iu.exec(firm) ?? [];
  const isFirm =
    endsWithFirm.test(employer) && !/^(?:any|my|all|show|find|list|remind|note|log|if|tell)(?!\p{L})/iu.test(firm);
  // "A dehumidifier, worth about 37,500"
  const isGoods =
    product.test(thing) || new RegExp(`\\b(?:worth|budget|for) .*(?:${hasAmount.source})`, 'iu').test(thing);
  if (!(isFirm || visitor) || !isGoods || isPlainQuestion(text)) return undefined;
  const details = describeSale(text, true);
  const isDeal = hasAmount.test(thing.replace(/(?:\+|0)\d[\d ]{6,}/g, ''));
  return details && `Create a new ${isDeal ? 'deal' : 'lead'} ${details}`;
}

const possibleSale = new RegExp(
  `^(?:i|we|there)(?:['’](?:ve|s)| have| is)? (?:got )?(?:an? )?(?:good |great |decent )?(?:chance|shot) (?:of selling|to sell|at selling) ([^?,]+?) to ([^?,]{3,}?)(?:,? (?:for |at |about |worth )*(?=(?:${amountWords}|[€\\d]))([^?]+))?$`,
  'iu',
);

/**
 * Returns a plain request for a new lead or deal that is described in any word order. Undefined for other utterances.
 */
export function toNewSale(spoken: string): string | undefined {
  // "Did anybody create a lead for Kerrigan"
  if (/^(?:did|has|had)\b/i.test(spoken)) return undefined;
  const text = spoken
    // "12k cold room, it should close on 3 February"
    .replace(closing, ', closing ')
    .replace(/(?<=, closing )(?=the \d|\d)/gi, 'on ')
    // "Set up a 64k deal with Tramore Meats for door heaters"
    .replace(amountBeforeType, '$<request> $<type> for $<description>, $<amount>')
    // "Got an order from Clonmel Mills for a service plan"
    .replace(
      /^(?:(?:i|we)(?:['’]ve| have)? )?(?:just )?(?:got|have|received) an order (?:from|for) /iu,
      'new deal for ',
    )
    // "Racking around 20k, hopefully by February"
    .replace(/[\s,]+hopefully (?:by|in|before|for) (?=(?:the )?\p{L}+)/iu, ', closing in ')
    .replace(/^(?:someone|somebody) (?=(?:from|at|in) )/iu, 'a person ')
    // "A woman rang from Skerries Oysters"
    .replace(
      /(?<=\b(?:man|woman|guy|lady|fella|fellow|lad|girl|person|somebody|someone)) (?:just )?(?:rang|called|phoned|e-?mailed)(?: me| us| in)?(?: today| yesterday| this (?:morning|afternoon))?(?= (?:from|at|in|looking|wanting|who|about)\b)/iu,
      '',
    )
    // "A deal from it, service plan"
    .replace(
      /(?<=^(?:\p{L}+ ){0,3}(?:lead|deal|opportunity)) (?:from|out of|on|about) (?:it|that|this)(?!\p{L})/iu,
      ' for them',
    )
    // "New lead company Galway Bay Salmon"
    .replace(/(?<=^(?:\p{L}+ ){0,3}(?:lead|deal|opportunity)),? (?:for )?(?:the )?company (?=\p{L})/iu, ' for ')
    // "A deal for Kerrigan blast chiller"
    .replace(customerWithoutFirm, ', ')
    // "And it's about 45 thousand with Eimear"
    .replace(
      /[\s,]+(?:and )?(?:it|that)(?:['’]s| is| will be| would be) (?:(?:worth|about|around|roughly) )+(?=\S)/iu,
      ', about ',
    )
    .replace(/(?<=\d|(?:k|thousand|grand|million|euro)) with (?=\p{L}+(?: \p{L}+)?[\s.!]*$)/iu, ', contact ')
    // "Tom Breen is the contact"
    .replace(
      /[\s,]+(\p{L}[\p{L}’'-]+ \p{L}[\p{L}’'-]+) is (?:the|my|our|their) (?:main )?contact(?!\p{L})[\s,]*/iu,
      ', contact $1, ',
    )
    // "Peter Hayes is the owner"
    .replace(
      /(?<=^(?:\p{L}+ ){0,3}(?:lead|deal|opportunity) .*?)[\s,]+(\p{L}[\p{L}’'-]+ \p{L}[\p{L}’'-]+) is (the (?:\p{L}+ )?(?:owner|boss|chef|buyer|manager|director))(?!\p{L})[\s,]*/iu,
      ', contact $1, $2, ',
    )
    // "It came from the website"
    .replace(/[\s,]+(?:it|that|they|he|she) came (?=(?:from|through|via|off)\b)/iu, ', ')
    // "I'd say it's hot"
    .replace(
      /[\s,]+(?:i(?:['’]d)? (?:say|think|guess|reckon|believe) )?(?:it|that|they)['’]?(?:s| is| are|re) (?:an? )?(?:pretty |very |quite )?(hot|warm|cool)(?: one| lead)?(?=[\s.!,]|$)/iu,
      ', $1',
    )
    // "Close date March", "75 thousand June"
    .replace(
      new RegExp(
        `[\\s,]+(?:(?:the )?(?:expected )?(?:close|closing) date(?: is)?|expected|(?<=\\d|(?:k|thousand|grand|million|euro)[\\s,]+))(?: (?:in|by|for|of))?[\\s,]*(?=${month})`,
        'iu',
      ),
      ', closing in ',
    )
    // "Closing in March 80k"
    .replace(
      new RegExp(
        `(?<=\\bclos(?:e|es|ing) .*${month}) (?=[€\\p{L}\\d])(?!20\\d\\d|\\d{1,2}(?:st|nd|rd|th)?(?![\\p{L}\\d.,]))`,
        'iu',
      ),
      ', ',
    )
    // "They want to replace its compressor"
    .replace(/(?<=\bto \p{L}+ )(?:its|their|his|her) (?=\p{L})/iu, 'the ')
    // "Inquiry came in from Schull Fish, they need an ice machine"
    .replace(
      /^(?:(?:an?|the|another|new) )*(?:inquiry|enquiry) (?:(?:has|just) )*(?:came|come|arrived) (?:in )?from /iu,
      'new lead for ',
    )
    // "We've a chance of selling a cold store to Westport Mills, 140k"
    .replace(
      possibleSale,
      (_, thing: string, customer: string, price = '') => `new deal for ${customer}, ${thing}, ${price}`,
    )
    .replace(/(?<=\bworth [^,]+) (?:to|for) us(?=[\s.,!]|$)/iu, '')
    // "I want to sell a second freezer to Una Power for 9000"
    .replace(
      /^(?:i|we)(?:['’]d| would)? (?:want|hope|like|plan) to sell (?!(?:it|them|that)\b)([^?]+?) to ([^?]+?)(?: (?:for|at) (?=\S*\d|\p{L}+ ?(?:thousand|hundred|grand))([^?]+))?$/iu,
      (_, thing: string, customer: string, price = '') => `new deal for ${customer}, ${thing}, ${price}`,
    )
    // "Rank hot"
    .replace(/[\s,]+rank(?: is)? (hot|warm|cool)(?!\p{L})/iu, ', $1')
    // "About 15 grand maybe hot"
    .replace(/[\s,]+(?:maybe|probably|possibly|quite|pretty|very|fairly) (hot|warm|cool)(?=[\s.!,]|$)/iu, ', $1')
    .replace(
      /^(?:put|add|enter) (?!it |that |this )([^?]+?) (?:in |down )?as (an? (?:\p{L}+ )?(?:lead|deal|opportunity))\b/iu,
      'add $2 for $1',
    )
    .replace(/^put (an? (?:\p{L}+ )?(?:lead|deal|opportunity)) in /iu, 'add $1 ');
  const found = (saleAtStart.exec(text) ?? saleAtEnd.exec(text))?.groups;
  if (!found?.type) return toStatedSale(text);
  const { request, context, separator = '', description = '', rest = '', adjectives = '', rank = '' } = found;
  // "Deal with Kerrigan is now 75k"
  if (request && !isCreation.test(request) && changeWords.test(description)) return undefined;
  const isRequest = request === undefined || isCreation.test(request) || /[:,]/.test(separator);
  const details = describeSale(
    `${description.replace(introduction, '')}${rest && `, ${rest}`}`,
    isRequest,
    context?.trim().replace(/^here$/i, 'there'),
  );
  const ranks = `${rank} ${adjectives}`.match(/hot|warm|cool/i);
  return details && `Create a new ${ranks ? `${ranks[0].toLowerCase()} ` : ''}${found.type.toLowerCase()} ${details}`;
}
