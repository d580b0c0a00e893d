/** Infinitives of verbs that users ask for in the past tense, as in "ask Ronan if he got the quote". */
const infinitives: Readonly<Record<string, string>> = {
  got: 'get',
  saw: 'see',
  sent: 'send',
  read: 'read',
  had: 'have',
  found: 'find',
  made: 'make',
  heard: 'hear',
  paid: 'pay',
  went: 'go',
  spoke: 'speak',
  told: 'tell',
  took: 'take',
  left: 'leave',
  bought: 'buy',
  gave: 'give',
  forgot: 'forget',
};

const endingWithE =
  /^(?:receive|decide|arrive|change|approve|agree|like|move|use|notice|close|invite|prepare|update|price|hire|save|love|arrange|schedule|measure|choose|promise)$/;

function toInfinitive(written: string): string | undefined {
  const verb = written.toLowerCase();
  if (infinitives[verb] || !verb.endsWith('ed')) return infinitives[verb];
  const withE = verb.slice(0, -1);
  return endingWithE.test(withE) ? withE : verb.slice(0, -2);
}

const auxiliaries = 'can|could|will|would|should|might';

/** Addresses the person who reads the message: "can he send his number" becomes "can you send your number". */
const toSecondPerson = (text: string): string =>
  text
    .replace(/(?<!\p{L})(?:he|she|they)['’](?:s|re)(?!\p{L})/giu, "you're")
    .replace(/(?<!\p{L})(?:he|she) (?:is|was)(?!\p{L})/giu, (words) => (/was/i.test(words) ? 'you were' : 'you are'))
    .replace(/(?<!\p{L})(is|was|does|has) (?:he|she)(?!\p{L})/giu, (_, verb: string) => {
      const forms: Readonly<Record<string, string>> = { is: 'are', was: 'were', does: 'do', has: 'have' };
      return `${forms[verb.toLowerCase()]} you`;
    })
    .replace(/(?<!\p{L})(?:he|she|they)(?!\p{L})/giu, 'you')
    .replace(
      /(?<!\p{L})(?:his|their|her(?! (?:back|an?|the|to|on|about|again|if|in|at|for|yet|today|tomorrow)(?!\p{L})))(?= \p{L})/giu,
      'your',
    )
    // In "did she call her back", the object is somebody else.
    .replace(/^(?!.*(?<!\p{L})you (?!r)).*$/iu, (words) =>
      words.replace(/(?<!\p{L})(?:him|her|them)(?!\p{L})/giu, 'you'),
    );

/** Turns "he got the quote", after "ask Ronan if", into "did you get the quote". Undefined for unusual sentences. */
function toQuestion(clause: string): string | undefined {
  const [, verb = '', rest = ''] = /^(?:he|she|they) (\p{L}+)(.*)$/iu.exec(clause) ?? [];
  const infinitive = verb && toInfinitive(verb);
  const [, state] = /^(?:he|she|they)(?:['’](?:s|re)| is| are) (.+)$/iu.exec(clause) ?? [];
  if (state) return `are you ${state}`;
  if (new RegExp(`^(?:${auxiliaries})$`, 'i').test(verb)) return `${verb} you${rest}`;
  if (/^(?:has|have)$/i.test(verb)) return `have you${rest}`;
  if (/^(?:was|were)$/i.test(verb)) return `were you${rest}`;
  if (infinitive) return `did you ${infinitive}${rest}`;
  if (/^(?:wants?|needs?|likes?|knows?|prefers?|thinks?|expects?|uses?|sees?)$/i.test(verb))
    return `do you ${verb.replace(/s$/i, '')}${rest}`;
  const [, thing, still = '', suits] =
    /^([^?]+?) (still )?(suits?|works?)(?: (?:for )?(?:him|her|them))?$/iu.exec(clause) ?? [];
  if (thing && suits) return `does ${thing} ${still}${suits.replace(/s$/i, '')}`;
  const [, subject, auxiliary, end] =
    new RegExp(`^((?!(?:he|she|they) )[^?]+?) (is|are|was|were|has|have|${auxiliaries}) (.+)$`, 'iu').exec(clause) ??
    [];
  if (subject) return `${auxiliary} ${subject} ${end}`;
  const [, doer, action = '', object = ''] =
    /^((?:the|our|my|his|her|their) \p{L}+) (\p{L}+)(.*)$/iu.exec(clause) ?? [];
  const done = doer && toInfinitive(action);
  return done && `did ${doer} ${done}${object}`;
}

const person =
  "(?!(?:me|us|for|about)(?!\\p{L}))(?<person>(?:him|her|them)(?!\\p{L})|\\p{L}[\\p{L}’'-]*(?: \\p{L}[\\p{L}’'-]*){0,2}?)";
const asked = new RegExp(
  `^(?:ask ${person}|(?:text|message|sms) (?<recipient>[^?]{2,40}?) (?:and|to) ask(?: him| her| them)?)` +
    ` (?:(?:if|whether) (?<clause>[^?]+?)|(?<question>(?:does|do|is|are|can|could|would|will|has|have|did) \\p{L}[^?]+?))[\\s.!?]*$`,
  'iu',
);

/**
 * Matches "tell Ronan his order is ready" and "let Ronan know he can come at ten". In "tell Ronan he's late", somebody
 * else can be late.
 */
const told = new RegExp(
  `^(?:tell ${person}|let (?<informed>[^?]{2,40}?) know)(?: that)? (?<statement>(?:(?<subject>he|she|they)(?= (?:can|could|should|must|may|needs? to|has to|have to) )|(?<owner>his|her|their)(?= \\p{L}+ (?:is|are|was|has|will)(?!\\p{L})))[^?]+?)[\\s.!]*$`,
  'iu',
);

/** Turns "his order is ready" into "your order is ready". */
const toStatement = (statement: string): string =>
  toSecondPerson(
    statement
      .replace(/^(?:he|she|they) (?:needs|has) (?=to )/iu, (words) =>
        /needs/i.test(words) ? 'you need ' : 'you have ',
      )
      .replace(/^(?:his|her|their)(?!\p{L})/iu, 'your'),
  );

/** Whether a pronoun can refer to the recipient, unlike the "she" in "tell him she's late". */
const isRecipient = (recipient: string, pronoun: string) =>
  !(/^him$/i.test(recipient) && /^(?:she|her)$/i.test(pronoun)) &&
  !(/^her$/i.test(recipient) && /^(?:he|his)$/i.test(pronoun));

/**
 * Turns "ask Ronan if he got the quote" into a message that Ronan can read: "text Ronan saying did you get the quote".
 * Also "tell Ronan his order is ready". Returns other texts unchanged.
 */
export function withDirectSpeech(text: string): string {
  const {
    person: name,
    recipient = name,
    clause,
    question = clause && toQuestion(clause),
  } = asked.exec(text)?.groups ?? {};
  const [asksAbout = ''] = /^(?:he|she)(?!\p{L})/iu.exec(clause ?? '') ?? [];
  if (recipient && question && isRecipient(recipient, asksAbout))
    return `text ${recipient} saying ${toSecondPerson(question)}`;
  const {
    person: listener,
    informed = listener,
    statement = '',
    subject,
    owner = subject,
  } = told.exec(text)?.groups ?? {};
  return informed && isRecipient(informed, owner ?? '') ? `text ${informed} saying ${toStatement(statement)}` : text;
}
