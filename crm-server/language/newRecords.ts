import { endsWithFirm, toNewSale, writeName } from './newSales.ts';

const jobs =
  '(?<=\\b(?:maintenance|production|plant|warehouse|technical|team|shift|project) )lead|' +
  'manager|director|buyer|owner|engineer|supervisor|assistant|officer|accountant|foreman|secretary|technician|planner|receptionist|driver|chef|baker|clerk|consultant|coordinator|co-ordinator|administrator|controller|operator|inspector|specialist|executive|fitter|boss|ceo|cfo|coo|md';
/** Words before "manager" in dictated titles, where capitals don't show which words belong to the name. */
const fieldsOfWork =
  'lead|sales|production|plant|quality|finance|financial|office|warehouse|yard|operations|general|managing|purchasing|maintenance|project|technical|marketing|export|logistics|factory|regional|assistant|senior|store|shop|site|mill|farm|commercial|engineering|procurement|transport|health|safety|dairy|cold|bakery|head|night|shift|duty|works|deputy|acting|chief|junior|second|group|area|qa|qc|it|hr|ops|stock|supply|dispatch|despatch|facilities|energy|compliance|process|packing|kitchen|fleet|accounts|account';
const job = `(?:head of \\p{Ll}+|(?:(?:${fieldsOfWork}) ){0,3}(?:${jobs})(?: of \\p{Ll}+)?)`;
const notInCompany =
  '(?<!\\b(?:at|in|from|with|for|of|to) \\p{L}+ (?=(?:bakery|dairy|mill|store|shop|farm|factory|yard|cold)\\b))';
/** In "Mary Byrne, oven room manager", any words before "manager" belong to the title. */
const jobAfterComma = `(?<=(?:[,(:]|\\b(?:the|an?|new|is|as|['’]s)) ?)(?:(?!(?:the|an?|new|is|our|their|her|his|my)\\b)\\p{Ll}+ ){0,2}(?:${jobs})(?: of \\p{Ll}+)?`;
const capitalized = "\\p{Lu}[\\p{L}’'&.-]*";
const person = `${capitalized}(?: (?:ó|ní|nic|mac|uí|de|del|della|van|von|der|den|la))*(?: ${capitalized})+`;
const company = `(?!The\\b)${capitalized}(?: (?:and |& )?${capitalized})*`;
const someone = '(?:guy|man|woman|lady|fella|fellow|lad|chap|girl|person|bloke|contact)';
const phoneNumber = '(?:\\+\\d|0)(?:[\\s()/-]{0,2}\\d){6,}';

/** Matches requests for a new contact, and statements about somebody whom the user has just met there. */
const newContact = new RegExp(
  `^(?:(?:add|create|save|enter|put|new|make|write down|take down|set up)\\b.*\\bcontact\\b|(?:i |we )?(?:just )?met (?:an?|the) new \\p{Ll}+|(?:there['’]s|there is|they have|they['’]ve got|(?:(?:i|we)(?:['’]ve)? )?(?:just )?got) an? new (?:${job}|${someone})|(?:an? )?new (?:${someone}|${job}) (?:at|in|with|from) |an? (?:new )?contact called |(?:save|add|store|keep|take down) (?:this|that|the following|an?|the) (?:new |phone |mobile )*number(?: for(?= ))?[\\s,:]|the new ${job} (?:at|in|for) .* (?:is|name is) |\\p{L}[\\p{L}’'-]+ \\p{L}[\\p{L}’'-]+ is (?:the|their|our) new ${job} (?:at|in|for|with|there) ?)(?!.*\\?)`,
  'iu',
);
/** Matches the wish at the end of "met Conor Brophy of Brophy Foods, 085 330 1177. Save him as a contact". */
const savedPerson =
  /[\s,.;–-]+(?:so |and |please |can you |could you )*(?:save|add|put|enter|create|store) (?:him|her|them)(?: in| down)?(?: (?:as|to) (?:an? |my |the )?(?:new )?contacts?)?(?: for me| please| thanks)*[\s.!]*$/iu;
/** Matches "add Deirdre Moran to Shannon Valley Meats". Only new contacts have a phone number, an address or a job. */
const personToCompany = new RegExp(
  `^(?:add|put|enter) (?!(?:an?|the|my|it|this|that|him|her|them|in|down|up|out|new|customer|client|prospect|account|company|lead|deal)\\b)\\p{L}[\\p{L}’'-]+(?: \\p{L}[\\p{L}’'-]+){1,3} (?:(?:the |an? )?${job} )?(?:to|in|at|into|from|with) (?!(?:my|the)\\b)[^?]*(?:(?<=${job} (?:at|in|from|with) [^?]*)|${phoneNumber}|@|(?<!\\p{L})(?:${job}|(?:s?he|who)(?:['’]s| is| does| runs| works| looks)(?!\\p{L})))`,
  'iu',
);
/** Matches "add Mary Moran, she's the new works manager at Mallow Creamery". */
const personWithJob = new RegExp(
  `^(?:add|put|enter|save) (?!(?:an?|the|my|it|this|that|him|her|them|in|down|up|out|new|customer|client|prospect|account|company|lead|deal)\\b)\\p{L}[\\p{L}’'-]+(?: \\p{L}[\\p{L}’'-]+){1,3},? (?:(?:s?he|who)(?:['’]s| is) )?(?:now )?(?:(?:the|their|our|an?) )?(?:new )?(?:[\\p{L}&-]+ ){0,4}?(?:${job})(?: (?:at|in|from|with|for|there)(?!\\p{L})|[,.]|$)(?!.*\\?)`,
  'iu',
);
/** Words that only connect the details of a contact. */
const connections =
  "this|that|following|phone|add|create|save|store|keep|enter|put|make|write|take|set|up|met|new|contact|contacts|its|guy|man|woman|lady|fella|lad|chap|girl|bloke|person|there(?:['’]s)?|they|them|him|it|have|got|an?|the|as|for|to|in|at|from|of|with|is|he|she|(?:s?he|they|who|it|name)['’](?:s|re|ve)|who|and|i|we|just|his|her|their|name|number|mobile|cell|phone|landline|office|e-?mail|address|works|please|called|named|down|mister|mr|mrs|ms";
const detailWord = `(?<![\\p{L}’'&])(?!(?:${connections})(?![\\p{L}’'-]))\\p{L}[\\p{L}’'-]*`;
const wordsBeforeJob = new RegExp(`(?:(?<=[,:] *)(?:${detailWord} )+(?:and|&) )?(?:${detailWord} )*$`, 'iu');
const wordsAfterJob = new RegExp(`^(?: (?:(?:and|&) )?${detailWord})*`, 'iu');
const particles = 'o|mc|mac|de|ni|ní|nic|van|von|der|la|fitz';
const nameWord = `(?!(?:${connections}|${fieldsOfWork}|${jobs}|sometime|again|also|about)(?![\\p{L}’'-]))\\p{L}[\\p{L}’'-]*`;
/**
 * The surname in "Ann Marie Burke from Nenagh Poultry". Without a known word after it, a third word can belong to the
 * company.
 */
const thirdName = `(?:(?: (?:${particles})(?= \\p{L}))* ${nameWord}(?=[\\s.]*$| ?,| (?:${connections}|${fieldsOfWork}|${jobs})(?!\\p{L})| [+\\d]))?`;
/** "Lead" is also a surname, as in "Una Lead at Mallow Creamery". */
const leadAsName = '[Ll]ead(?= (?:at|from|in)(?!\\p{L}))';
const spokenName = `${nameWord}(?: (?:${particles})(?= \\p{L}))* (?:${leadAsName}|${nameWord}${thirdName})`;

/** Matches the words for a number in an office. "Phone 98 55 123" is one too. */
const officeNumber =
  /\b(?:office|work|landline)\b|\bphone(?: number)?(?: is|:)? (?!(?:\+353 ?|0)8)(?=[\d+(])(?<!\b(?:mobile|cell) phone.*)/i;

/** Matches the start of an Irish landline number. Mobile ones begin with 08. */
export const landlineStart = /^\(?(?:\+353[\s(]*|0)[1-79]/;

/** Returns a plain request for a new contact whose details are in any order. Undefined if they can't be told apart. */
function toNewContact(spoken: string): string | undefined {
  const isSaved = savedPerson.test(spoken);
  const text = spoken
    .replace(savedPerson, '')
    // "Add Ciara Nagle at Adare Dairies. Lab manager."
    .replace(/(?<=\p{Ll}{2})\.\s+(?=\p{L})/gu, ', ')
    // "The new manager of Ennis Poultry, his name is Paul Dunne"
    .replace(
      /(?<=\b(?:manager|director|buyer|owner|boss|supervisor)) of (?=\p{L}+ \p{L}+[^,]*?,? (?:his|her|the) name\b)/iu,
      ' at ',
    )
    .replace(/ for me(?=[ ,.:]|$)/iu, '')
    .replace(/(?<!\p{L})(?:dr|prof)\.? (?=\p{L})/giu, '')
    // "Paudie Foley Foley's Transport"
    .replace(/(?<=\bcontact,? (?:called |named )?\p{L}+ (\p{L}+)) (?=\1(?:['’]?s)? \p{L})/iu, ' from ');
  // "Make Pat Buckley the main contact of Mallow Grain" is about an existing person.
  if (/^make .* (?:main|primary) contact (?:of|for|at|in)\b/i.test(text)) return undefined;
  // "New customer Moran Meats, contact is Paul Moran"
  if (
    /^(?:(?:\p{L}+ ){0,2}new|(?:add|create|enter|make|set up|put in|open) (?:an? )?) ?(?:customer|client|prospect|account|company)\b/iu.test(
      text,
    )
  )
    return undefined;
  if (!isSaved && ![newContact, personToCompany, personWithJob].some((pattern) => pattern.test(text))) return undefined;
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
  /** Adds the words around "manager" that belong to no other detail, as in "transport & dispatch manager". */
  const takeWholePosition = () => {
    const from = positionEnd - (shortPosition?.length ?? 0);
    const [before = ''] = wordsBeforeJob.exec(rest.slice(0, from)) ?? [];
    const [after = ''] = (/ of /i.test(shortPosition ?? '') && wordsAfterJob.exec(rest.slice(positionEnd))) || [];
    const middle = ','.padEnd(before.length + positionEnd - from + after.length);
    rest = rest.slice(0, from - before.length) + middle + rest.slice(positionEnd + after.length);
    return `${before}${shortPosition}${after}`.replace(/\b(?:qa|qc|it|hr|ceo|cfo|coo|md)\b/g, (name) =>
      name.toUpperCase(),
    );
  };
  const email = take('[\\w.+-]+@[\\w.-]+\\w');
  const phone = take(phoneNumber);
  const isLandline = landlineStart.test(phone ?? '') && !/\b(?:mob|mobile|cell)\b/i.test(text);
  const isOffice = isLandline || officeNumber.test(text.replace(new RegExp(job, 'giu'), ''));
  // In "at Dunmore Bakery owner", the bakery belongs to the company.
  const shortPosition = take(`${notInCompany}${job}`, 'iu') ?? take(jobAfterComma);
  const positionEnd = end;
  const byPreposition = `(?:at|in|from|with|for|of|to) (${company})`;
  const wholeName = `(${person}|${spokenName})`;
  const named =
    take(`(?<=\\b(?:called|named|name is|name['’]s) )${wholeName}`) ??
    take(`(?<=^(?:[Ss]ave|[Aa]dd|[Pp]ut|[Ee]nter) )${wholeName}(?= (?:as|to|in|at|from|of)\\b)`) ??
    take(`(?<=\\bcontact(?:,| for)? )${wholeName}(?!\\p{L}| and \\p{Lu})`) ??
    take(
      `(?<!^|\\b(?:at|in|from|with|for|of|to|the) |\\b(?:at|in|from|with|for|of|to|the) \\p{Lu}[\\p{L} ]*)(${person})`,
    );
  // "New contact: Emma Stone, Adare Medical Supplies"
  const isNamedFirm = named !== undefined && endsWithFirm.test(named);
  const firmOfNamed = isNamedFirm ? named : named ? take(byPreposition, 'u', end) : undefined;
  const employer = firmOfNamed ?? take(byPreposition);
  const name =
    (isNamedFirm ? undefined : named) ??
    take(`(?<!^)(${person})`) ??
    take(`(?<!\\b(?:at|in|from|with|for|of|to) )(${spokenName})`);
  const spokenFirm = `(?:at|in|from|with|for|of|to) ((?!(?:the|an?|my|them|him|her|it|us)\\b)\\p{L}[\\p{L}&’'-]*(?: (?!(?:${connections})(?!\\p{L}))[\\p{L}&’'-]+)*)`;
  const firm = employer ?? take(spokenFirm, 'iu') ?? take(`(?<!^)(${company})`);
  const position = shortPosition && takeWholePosition();
  // In "a contact there", the conversation says where.
  const isElsewhere = !firm && /\b(?:there|for them|to them|with them)\b/i.test(text);
  if (
    !name ||
    !(isElsewhere || phone || email || position || firm || /^an? |\ban? (?:new )?contact for\b|\bname is\b/i.test(text))
  )
    return undefined;
  const others = rest
    .replace(new RegExp(`(?<![\\p{L}’'])(?:${connections})(?![\\p{L}’'])`, 'giu'), ' ')
    .split(/[,.:;()–]+|\s-\s/)
    .map((part) => part.trim().replace(/\s+/g, ' '))
    .filter((part) => /\p{L}|\d/u.test(part));
  const details = [position, firm && `at ${firm}`].filter(Boolean).join(' ');
  const number = phone && (isOffice ? `office ${phone}` : phone);
  const separator = position ? ', ' : ' ';
  return `Create a new contact ${isElsewhere ? 'there, ' : ''}${[[writeName(name.replace(/\.$/, '')), details].filter(Boolean).join(separator), number, email, ...others].filter(Boolean).join(', ')}`;
}

/**
 * Returns a plain request for a new contact, lead or deal that is described in any word order. Undefined for other
 * utterances.
 */
export const toNewRecord = (text: string): string | undefined => toNewSale(text) ?? toNewContact(text);
