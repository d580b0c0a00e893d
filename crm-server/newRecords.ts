import { amountWords } from './spokenAmounts.ts';

const jobs =
  'manager|director|buyer|owner|engineer|supervisor|assistant|officer|accountant|foreman|secretary|technician|planner|receptionist|driver|chef|baker|clerk|consultant|boss|ceo|cfo|coo|md';
/** Words before "manager" in dictated titles, where capitals don't show which words belong to the name. */
const fieldsOfWork =
  'sales|production|plant|quality|finance|financial|office|warehouse|yard|operations|general|managing|purchasing|maintenance|project|technical|marketing|export|logistics|factory|regional|assistant|senior|store|shop|site|mill|farm|commercial|engineering|procurement|transport|health|safety|dairy|cold|bakery|head';
const job = `(?:head of \\p{Ll}+|(?:(?:${fieldsOfWork}) ){0,3}(?:${jobs})(?: of \\p{Ll}+)?)`;
/** In "Mary Byrne, oven room manager", any words before "manager" belong to the title. */
const jobAfterComma = `(?<=(?:[,(:]|\\b(?:the|an?|new|is|as|['’]s)) ?)(?:(?!(?:the|an?|new|is|our|their|her|his|my)\\b)\\p{Ll}+ ){0,2}(?:${jobs})(?: of \\p{Ll}+)?`;
const capitalized = "\\p{Lu}[\\p{L}’'&.-]*";
const person = `${capitalized}(?: (?:ó|ní|nic|mac|uí|de|del|della|van|von|der|den|la))*(?: ${capitalized})+`;
const company = `${capitalized}(?: (?:and |& )?${capitalized})*`;
const someone = '(?:guy|man|woman|lady|fella|fellow|lad|chap|girl|person|bloke|contact)';
const phoneNumber = '(?:\\+\\d|0)(?:[\\s()/-]{0,2}\\d){6,}';

/** Matches requests for a new contact, and statements about somebody whom the user has just met there. */
const newContact = new RegExp(
  `^(?:(?:add|create|save|enter|put|new|make|write down|take down|set up)\\b.*\\bcontact\\b|(?:i |we )?(?:just )?met an? new \\p{Ll}+|(?:there['’]s|there is|they have|they['’]ve got) an? new ${job}|(?:an? )?new (?:${someone}|${job}) (?:at|in|with|from) |an? (?:new )?contact called |the new ${job} (?:at|in|for) .* (?:is|name is) )(?!.*\\?)`,
  'iu',
);
/** Matches the wish at the end of "met Conor Brophy of Brophy Foods, 085 330 1177. Save him as a contact". */
const savedPerson =
  /[\s,.;–-]+(?:so |and |please |can you |could you )*(?:save|add|put|enter|create|store) (?:him|her|them)(?: in| down)?(?: (?:as|to) (?:an? |my |the )?(?:new )?contacts?)?(?: for me| please| thanks)*[\s.!]*$/iu;
/** Matches "add Deirdre Moran to Shannon Valley Meats". Only new contacts have a phone number, an address or a job. */
const personToCompany = new RegExp(
  `^(?:add|put|enter) (?!(?:an?|the|my|it|this|that|him|her|them)\\b)\\p{L}[\\p{L}’'-]+(?: \\p{L}[\\p{L}’'-]+){1,3} (?:to|in|at|into) (?!(?:my|the)\\b)[^?]*(?:${phoneNumber}|@|(?<!\\p{L})(?:${job}|(?:s?he|who)(?:['’]s| is| does| runs| works| looks)(?!\\p{L})))`,
  'iu',
);
/** Words that only connect the details of a contact. */
const connections =
  "add|create|save|enter|put|make|write|take|set|up|met|new|contact|contacts|guy|man|woman|lady|fella|lad|chap|girl|bloke|person|there(?:['’]s)?|they|them|him|it|have|got|an?|the|as|for|to|in|at|from|of|with|is|he|she|(?:s?he|they|who|it|name)['’](?:s|re|ve)|who|and|i|we|just|his|her|their|name|number|mobile|cell|phone|e-?mail|address|works|please|called|named|down|mister|mr|mrs|ms";
const particles = 'o|mc|mac|de|ni|ní|nic|van|von|der|la|fitz';
const nameWord = `(?!(?:${connections}|${fieldsOfWork}|${jobs}|sometime|again|also|about)(?![\\p{L}’'-]))\\p{L}[\\p{L}’'-]*`;
const spokenName = `${nameWord}(?: (?:${particles})(?= \\p{L}))* ${nameWord}`;

/** Writes a dictated name with its capitals: "rita o shea" becomes "Rita O’Shea". */
const writeName = (name: string): string =>
  /\p{Lu}/u.test(name)
    ? name
    : name
        .replace(/(?<!\p{L})(?!(?:van|von|der|de|la)(?!\p{L}))\p{L}/gu, (letter) => letter.toUpperCase())
        .replace(/(?<!\p{L})O (?=\p{Lu})/gu, 'O’')
        .replace(/(?<!\p{L})(Ma?c|Fitz) (?=\p{Lu})/gu, '$1');

/** Returns a plain request for a new contact whose details are in any order. Undefined if they can't be told apart. */
function toNewContact(spoken: string): string | undefined {
  const isSaved = savedPerson.test(spoken);
  const text = spoken.replace(savedPerson, '');
  if (!isSaved && !newContact.test(text) && !personToCompany.test(text)) return undefined;
  let rest = text;
  let end = 0;
  const take = (pattern: string, flags = 'u', from = 0): string | undefined => {
    const match = new RegExp(`(?<![\\p{L}\\p{N}])${pattern}(?![\\p{L}\\p{N}])`, flags).exec(rest.slice(from));
    const [words, found = words] = match ?? [];
    if (match && words) {
      const start = from + match.index;
      // Keeps the length, so that what follows a name can be found.
      rest = rest.slice(0, start) + ','.padEnd(words.length, ' ') + rest.slice(start + words.length);
      end = start + words.length;
    }
    return found;
  };
  const email = take('[\\w.+-]+@[\\w.-]+\\w');
  const isOffice = /\b(?:office|work|landline)\b/i.test(text.replace(new RegExp(job, 'giu'), ''));
  const phone = take(phoneNumber);
  const position = take(job, 'iu') ?? take(jobAfterComma);
  const byPreposition = `(?:at|in|from|with|for|of|to) (${company})`;
  const wholeName = `(${person}|${spokenName})`;
  const named =
    take(`(?<=\\b(?:called|named|name is|name['’]s) )${wholeName}`) ??
    take(`(?<=^(?:[Ss]ave|[Aa]dd|[Pp]ut|[Ee]nter) )${wholeName}(?= (?:as|to|in|at|from|of)\\b)`) ??
    take(`(?<=\\bcontact,? )${wholeName}`) ??
    take(
      `(?<!^|\\b(?:at|in|from|with|for|of|to|the) |\\b(?:at|in|from|with|for|of|to|the) \\p{Lu}[\\p{L} ]*)(${person})`,
    );
  const firmOfNamed = named ? take(byPreposition, 'u', end) : undefined;
  const employer = firmOfNamed ?? take(byPreposition);
  const name = named ?? take(`(?<!^)(${person})`) ?? take(`(${spokenName})`);
  const spokenFirm = `(?:at|in|from|with|for|of|to) ((?!(?:the|an?|my)\\b)\\p{L}[\\p{L}&’'-]*(?: (?!(?:${connections})(?!\\p{L}))[\\p{L}&’'-]+)*)`;
  const firm = employer ?? take(spokenFirm, 'iu') ?? take(`(?<!^)(${company})`);
  // In "a contact there", only the conversation says where.
  const isElsewhere = !firm && /\b(?:there|for them|to them|with them)\b/i.test(text);
  if (!name || isElsewhere || !(phone || email || position || (isSaved && firm) || /^an? /i.test(text)))
    return undefined;
  const others = rest
    .replace(new RegExp(`(?<![\\p{L}’'])(?:${connections})(?![\\p{L}’'])`, 'giu'), ' ')
    .split(/[,.:;()–]+|\s-\s/)
    .map((part) => part.trim().replace(/\s+/g, ' '))
    .filter((part) => /\p{L}|\d/u.test(part));
  const details = [position, firm && `at ${firm}`].filter(Boolean).join(' ');
  const number = phone && (isOffice ? `office ${phone}` : phone);
  const separator = position ? ', ' : ' ';
  return `Create a new contact ${[[writeName(name), details].filter(Boolean).join(separator), number, email, ...others].filter(Boolean).join(', ')}`;
}

const leadingVerb = '(?:just |now |also |really |might |may |could |would |probably )*';
const wish =
  "(?:['’](?:re|s|d)|is|are|was|were|would|have|has)?(?: ?(?:just|now|also|been))* ?(?:want(?:s|ed|ing)?|needs?|needed|could do with|looking (?:for|at|to buy)|interested in|after|talking about|asked (?:for|about)|asking (?:for|about)|like|thinking (?:of|about))(?: to (?:buy|get|order))?(?: (?:an?|some|the)\\b(?! (?:lot|few)\\b))?";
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

const saleType = '(?<adjectives>(?:(?:new|hot|warm|cool|big|possible|potential) )*)(?<type>lead|deal|opportunity)';
const saleAtStart = new RegExp(
  `^(?:(?:i|we)(?:['’]ve| have)? |(?:and|so|ok(?:ay)?) )*(?:just )?(?:(?:got|have|create|add|enter|start|open|log|make|put in|there['’]s|there is) )?(?:me )?(?:an? |another )?${saleType}(?: here| there| for me)?(?:[,:;.–-]+ | )(?<rest>[^?]+)$`,
  'iu',
);
const saleAtEnd = new RegExp(
  `^(?<rest>[^?]{8,}?)[\\s,.;–-]+(?:so |and |then |please |just |let['’]?s |(?:can|could) you )*(?:(?:make|put|stick|pop|throw|open|start|create|add|log|save|set up)(?: in)? (?:(?:it|that|this|him|her|them)(?: in| down| up)?(?: as)? )?(?:an? )?|(?:an? )?(?=new |hot ))${saleType}(?: (?:for|out of|from|on|about|with) (?:it|that|this|him|her|them))?(?:,? (?:an? )?(?<rank>hot|warm|cool)(?: one)?)?(?:,? (?:worth |for |at |budget )?(?:around |about |say )?(?<amount>${amountWords}))?(?: please| thanks)*[\\s.!?]*$`,
  'iu',
);
const nameEnd = `(?=[,.;]|\\s(?:in|from|at|of|with|who|he|she|they|it|that|and|is|are|was|on|about|worth|budget|mobile|phone|${leadingVerb}(?:want|need|look|interest|ask|after|could do)\\p{L}*)(?!\\p{L})|\\s[€\\d+]|$)`;
const newPerson = new RegExp(
  `^(?:(?:ok(?:ay)?|so|and|well|right|i|we|just)[\\s,]+)*(?:(?:met|talked to|spoke (?:to|with)|was talking to|ran into|bumped into|got talking to) )?(?:(?:an?|the|this) )?(?:guy|fella|fellow|lad|chap|man|woman|lady|girl|bloke|person)(?: there)?,? (?:(?:called|named|by the name of) )?(?<person>\\p{L}[\\p{L}’' -]{2,30}?)${nameEnd}`,
  'iu',
);
/** Matches "John Burke, he's with Killybegs Seafood" and "Tom Lacey of Lacey Grain, might need drying". */
const newEmployee =
  /^(?:from |for |it['’]s )?(?:[^,]{3,40} (?:gave me a name|recommended|mentioned|told me about|put me on to),? )?(?<person>\p{L}[\p{L}’'-]+ \p{L}[\p{L}’'-]+(?: \p{L}[\p{L}’'-]+)?),? (?:(?:s?he|who)(?:['’]s| is| works) (?:with|at|from|in|for)|(?<=(?:gave|recomm|mention|told|put).* )(?:of|from|at)) (?<company>\p{L}[^,.;]{2,40}?)(?:[,.;] ?(?<rest>[^?]+))?$/iu;
/** Matches "Nuala Hayes over at Dingle Cheese says they're looking at a cold room". */
const sayingEmployee = new RegExp(
  `^(?:(?:hey|so|ok(?:ay)?|and|well)[\\s,]+)*(?<person>\\p{L}[\\p{L}’'-]+ \\p{L}[\\p{L}’'-]+) (?:over |out |down |up )?(?:at|from|in|of) (?<company>\\p{L}[^,.;]{2,40}?) (?:says|said|tells me|told me|was saying|mentioned|reckons)(?: that)? (?:(?:they|he|she|we)(?:['’](?:re|s|d))? )?${leadingVerb}${wish} (?<rest>[^?]+)$`,
  'iu',
);
/** Matches "got talking to a man from Glenisk Farm, Tom Cleary, might go for a milk tank". */
const introducedEmployee = new RegExp(
  `^(?:(?:i|we|just) )*(?:met|got talking to|talked to|spoke to|ran into|bumped into) an? ${someone} (?:from|of|with|at|in) (?<company>\\p{L}[^,.;]{2,40}?), (?<person>\\p{L}[\\p{L}’'-]+ \\p{L}[\\p{L}’'-]+), (?:(?:he|she|they) )?(?:(?:might|may|would|could|will) (?:go for|want|need|buy|take|be interested in) )?(?<rest>[^?]+)$`,
  'iu',
);
const employerPattern = new RegExp(
  `^,? (?:who works )?(?:from|at|of|in|with|for) (?<company>\\p{L}[^,.;]{2,40}?)${nameEnd}(?: in (?<town>\\p{L}+(?: \\p{Lu}\\p{L}+)?)(?!\\p{L}))?`,
  'iu',
);
const companyPattern = new RegExp(
  `^(?:(?:it['’]s|for|with|at|from) )*(?<company>(?!(?:i|we|they|he|she|it|an?|two|three)\\b)\\p{L}[^,.;]{2,40}?)(?: in (?<town>\\p{L}+(?: \\p{Lu}\\p{L}+)?))?,? (?=(?:(?:they|he|she|who)(?:['’](?:re|s|d))? )?${leadingVerb}${wish}(?!\\p{L}))`,
  'iu',
);
const wishBeginning = new RegExp(
  `^[\\s,.;]*(?:(?:and|but) )?(?:(?:they|he|she|who)(?!\\p{L}))? ?${leadingVerb}${wish} `,
  'iu',
);

/** Returns the canonical description of a new lead or deal for a customer that the user introduces, as in "a guy called …". */
function describeSale(spoken: string): string | undefined {
  const description = spoken
    .replace(/ at (?:the|an?) (?:\p{L}+ )?(?:show|fair|mart|expo|conference|dinner|match|event)(?!\p{L})/iu, '')
    .replace(
      /^(?:(?:i|we) )?(?:just )?(?:saw|met|spoke to|talked to|was talking to|ran into|bumped into) (?=\p{Lu})/u,
      '',
    )
    .replace(
      /^(?:the )?(?:lads|guys|people|crowd|boys|girls|folks|team) (?:over |down |up |out )?(?:in|at|from) (?=\p{L})/iu,
      '',
    );
  const patterns = [newEmployee, sayingEmployee, introducedEmployee];
  const employee = patterns.map((each) => each.exec(description)).find(Boolean)?.groups;
  if (employee)
    return `for ${employee.company}, contact ${employee.person}${employee.rest ? `, ${employee.rest}` : ''}`;
  const person = newPerson.exec(description);
  const afterPerson = person ? description.slice(person[0].length) : description;
  const company = (person ? employerPattern : companyPattern).exec(afterPerson);
  const rest = afterPerson.slice(company?.[0].length ?? 0);
  const product = wishBeginning.exec(rest);
  if (!company || !product) return undefined;
  const { company: name = '', town } = company.groups ?? {};
  const details = rest.slice(product[0].length).replace(/[\s,.]+$/, '');
  const contact = person?.groups?.person;
  return `for ${name}${town ? ` in ${town}` : ''}${contact ? `, contact ${contact}` : ''}, ${details}`;
}

/** Returns a plain request for a new lead or deal that the user describes in sentences. */
function toNewSale(spoken: string): string | undefined {
  // "Interested in a heat recovery hot fifty thousand"
  const text = /\b(?:lead|deal|opportunity)\b/i.test(spoken)
    ? spoken.replace(
        new RegExp(`(?<=\\p{L}) (hot|warm|cool)(?=,? (?:${amountWords}|budget\\b)|[\\s.!]*$)`, 'iu'),
        ', $1,',
      )
    : spoken;
  const request = (saleAtEnd.exec(text) ?? saleAtStart.exec(text))?.groups;
  const described = request?.rest && describeSale(request.rest);
  if (request && described)
    return `Create a new ${request.rank ? `${request.rank} ` : ''}${(request.adjectives ?? '').replace(/(?:new|big|possible|potential) /gi, '')}${request.type} ${described}${request.amount ? `, ${request.amount}` : ''}`;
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
