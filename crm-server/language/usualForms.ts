import { amountWords } from './spokenAmounts.ts';
import { dayWords } from './spokenTimes.ts';

const meeting = '(?:meeting|appointment|visit|lunch|breakfast|dinner|coffee|demo|call|review|walk|survey)';
/** Forms without an apostrophe that are no words of their own. */
const contractions: Readonly<Record<string, string>> = {
  dont: "don't",
  im: "I'm",
  ive: "I've",
  thats: "that's",
  hes: "he's",
  shes: "she's",
  itll: "it'll",
  theyre: "they're",
  theyll: "they'll",
  theyve: "they've",
  youre: "you're",
  weve: "we've",
};
/** Matches "its" where it means "it is", as in "sorry, its 65" or "and its high priority", but not in "its budget". */
const itIs = new RegExp(
  `(?<=(?:^|[.,;:!?–-]\\s*)(?:(?:and|but|so|no|oh|sorry|actually|because|cause|wait)[\\s,]+)*)(it)(?=s (?:${amountWords}|${dayWords}|next|\\d+|the|an?|at|on|in|for|about|with|to|not|now|only|just|actually|really|more|worth|closing(?! date)|due(?! date)|high|medium|normal|low|top|urgent|hot|warm|cool|cold|done|finished|complete|won|lost|going|gone|been|moved|pushed|half|quarter)(?![\\p{L}\\p{N}]))`,
  'giu',
);

/** Adds the apostrophes that people leave out when they type in a hurry. */
const withApostrophes = (text: string): string =>
  text
    // "Cancel Fridays meeting"
    .replace(
      new RegExp(
        `(?<=(?<!\\p{L})(?:(?:mon|tues|wednes|thurs|fri|satur|sun)day|today|tomorrow|yesterday))s(?= (?:[\\p{L}-]+ ){0,3}?(?:${meeting}|call|review|walk|task|training|workshop|agenda|diary|schedule|calendar|o['’ ]?clock)s?(?!\\p{L}))`,
        'giu',
      ),
      "'s",
    )
    .replace(
      /(?<![\p{L}\p{N}'’])i(?=d (?:like|love|prefer|need)\b|ll (?:be|call|see|have|text|do|ring|get|go|send|meet|drop|pop|swing|visit)\b)/giu,
      "i'",
    )
    .replace(
      new RegExp(`(?<![\\p{L}\\p{N}'’])(?:${Object.keys(contractions).join('|')})(?![\\p{L}\\p{N}'’])`, 'giu'),
      (word) => word.charAt(0) + (contractions[word.toLowerCase()] ?? word).slice(1),
    )
    .replace(itIs, "$1'");

const ordinals =
  'first second third fourth fifth sixth seventh eighth ninth tenth eleventh twelfth thirteenth fourteenth fifteenth sixteenth seventeenth eighteenth nineteenth twentieth'.split(
    ' ',
  );
ordinals.push(...ordinals.slice(0, 9).map((name) => `twenty ${name}`), 'thirtieth', 'thirty first');
const monthName = 'january|february|march|april|may|june|july|august|september|october|november|december';
/** "The second" can be an item of a list. After these words, it's a day. */
const beforeDay = `on|by|due|until|till|(?:task|to-?do|reminder|remind me|tasks|meetings|appointments|visits|visit|meeting|appointment) for|^(?:move|push|bring|shift|change|put|postpone|delay|reschedule).* to`;
const writtenDay = new RegExp(
  `(?<!\\p{L})the (?:(?<any>${ordinals.slice(3).toReversed().join('|').replaceAll(' ', '[- ]')})|(?<=(?:${beforeDay}) the )(?<early>first|second|third))(?! (?:one|ones|time|quarter|week|floor|${meeting}|task|deal|lead|item)(?!\\p{L})|(?: of)? (?:${monthName})|\\p{L})`,
  'giu',
);

const dayAfterMonth = new RegExp(
  `(?<=(?<!\\p{L})(?:${monthName}) )(?:${ordinals.toReversed().join('|').replaceAll(' ', '[- ]')})(?!\\p{L})`,
  'giu',
);

function toNumberedDay(name: string): string {
  const day = ordinals.indexOf(name.toLowerCase().replace('-', ' ')) + 1;
  return `${day}${day > 3 && day < 21 ? 'th' : (['st', 'nd', 'rd'][(day % 10) - 1] ?? 'th')}`;
}

/** Writes "the eleventh" as "the 11th", and "January eleventh" as "January 11th". */
const withNumberedDays = (text: string): string =>
  text
    .replace(writtenDay, (_, any: string, early: string) => `the ${toNumberedDay(any ?? early)}`)
    .replace(dayAfterMonth, toNumberedDay);

const weekdayNames = ['Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday'];

/**
 * Writes the "Wed" in "call Una back, Wed" and "no, Wed" as "Wednesday". Elsewhere, some short forms are other words.
 */
const withWholeWeekday = (text: string): string =>
  text.replace(
    /(?<=\b(?:on|for|by|next|this|until|till|before|after) )(?:mon|tue|wed|thu|fri)(?:s|r|rs)?(?!\p{L})|(?<=\bto )(?:mon|tue|wed|thu|fri)(?:s|r|rs)?(?=[\s.!]*$)|(?<=,\s+|^(?:(?:no|sorry|actually|i meant?|make (?:it|that)|hang on|hold on|wait|on)[\s,]+)*)(?:mon|tue|wed|thu|fri)(?:s|r|rs)?(?=[\s.!]*$)/iu,
    (word) => weekdayNames.find((name) => name.toLowerCase().startsWith(word.slice(0, 3).toLowerCase())) ?? word,
  );

/** Named values of a new record, such as "rank hot" or "dairy industry". */
const labeledValue =
  '(?:rank|stage|source|budget|value|amount|revenue|(?:win )?probability|industry) (?:is |of |the )?[\\p{L}\\d€$£]|(?<!(?:^|\\s)(?:an?|very|really|pretty|is) )(?:hot|warm|cool) one(?=[\\s.]*$|,)|(?!(?:the|this|our|an?|in|of|for) )\\p{L}+ industry(?=[\\s.]*$|,)';

const hour = '(?:\\d{1,2}(?:[:.]\\d\\d)?|one|two|three|four|five|six|seven|eight|nine|ten|eleven|twelve)';
const booking = '(?:an? |new |book |create |add |schedule |plan |set up |arrange |put |pencil |stick |slot |squeeze )+';

/** Words that people use or that speech recognition writes, and the usual ones. */
const usualWords: readonly (readonly [RegExp, string])[] = [
  [/(?<=^|[\s,])(?:um+|uh+|er+m)\b[\s,]*/giu, ''],
  // "Another task, order the door seals the 21st"
  [
    /(?<=^(?:(?:create|add|put in|a|an|new|another)[\s,]+)+(?:task|reminder|to-?do|meeting|appointment|visit)(?!\p{L}).* )(?<!(?:^|\s)(?:on|by|for|until|till|to|from|after|before|since|of|and|\p{L}+day|,) )(?=the \d{1,2}(?:st|nd|rd|th)(?=[\s.!]*$| (?:high|low|medium) priority))/iu,
    'on ',
  ],
  [/(?<=\d(?:st|nd|rd|th)?(?: of)? )jan(?![\p{L}])/giu, 'January'],
  [/(?<=\d(?:st|nd|rd|th)?(?: of)? )feb(?![\p{L}])/giu, 'February'],
  // "A visit to Tralee Cider, 12th at half ten"
  [/,\s+(?=\d{1,2}(?:st|nd|rd|th)(?: (?:at|from|around|in the) | \d|[\s.!]*$|,))/giu, ' on the '],
  // "Pencil in an hour with Una" doesn't mean the next hour.
  [
    /^(?:pencil|put|pop|stick|slot|squeeze|fit) (?:me )?in (?=(?:(?:half )?an?|one|two|three|\d+) (?:and a half )?(?:hours?|minutes?) with )/iu,
    'book ',
  ],
  // "On the 13th, 9.30"
  [/(?<=\d(?:st|nd|rd|th),? |\p{L}{3}day,? )(\d{1,2})\.([0-5]\d)(?![\d.])/giu, 'at $1:$2'],
  // "Task for Friday: fill in the expenses"
  [
    /^(?:(?:a|new|another) )?(?:task|reminder|to-?do) ((?:for|on|by) [^:,]{2,20}): (?:to )?(?=\p{Ll})/iu,
    'create a task $1 to ',
  ],
  // "Cancel Una O'Brien's visit"
  [
    /^(cancel|call off|scrap) (?!(?:my|our|his|her|their|the|today|tomorrow|\p{L}+day|next)(?!\p{L}))(\p{L}[\p{L}’' ]+?)['’]s (visit|meeting|appointment|call|review)(?!\p{L})/iu,
    '$1 the $3 with $2',
  ],
  [/(?<=\b(?:\p{L}+|\d{1,2}) o) clock\b/giu, "'clock"],
  [/(?<=\b(?:an?|another|new) )to do(?= )/giu, 'to-do'],
  [/(?<![\p{L}'’]|\b(?:the|an?|our|new|cash) )['’]?till?(?= )/giu, 'until'],
  [/(?<=\b(?:at|around|for|on|by) )like /giu, ''],
  [/\bcold(?= (?:ones?|leads?)\b)|(?<=\b(?:those|them|these|leads|ones) (?:are|is) )cold(?=[\s?.!]*$)/giu, 'cool'],
  [/^(?:(?:and|so|ok|right)[\s,]+)*now[\s,]+(?=(?:add|create|book|put|make|log|set|schedule|new|open|start)\b)/iu, ''],
  [/\b(?:half a|a half) day\b/giu, '4 hours'],
  // "Task: order ice, 14th" and "remind me to order ice the 14th"
  [
    /(?<=^(?:(?:ok|right|and|so)[\s,]+)*(?:new |create |add |make |put in |a )*(?:task|to-?do|reminder|remind|appointment|meeting|visit|lunch|book)(?!\p{L}).*\p{L}{2})(?:, (?:the )?(?=\d{1,2}(?:st|nd|rd|th)(?:[\s.!]*$|,))|(?<! (?:on|by|for|from|to|before|after|until|since|of|and|between|about)) the (?=(?:1[1-9]|2\d|3[01])(?:st|nd|rd|th)[\s.!]*$))/iu,
    ' on the ',
  ],
  // "Wrong name, it's Ardmore Foods"
  [
    /^(?:(?:no|sorry|oh)[\s,]+)*(?:(?:that['’]?s|it['’]?s) )?(?:the )?wrong name[\s,.;–-]+(?:it['’]?s|it is|it should be|make it) (?:called )?(?=\p{L})/iu,
    'call it ',
  ],
  // "Get Una the spec sheets before the 8th - task"
  [
    /^(?!(?:show|find|list|open|what|which|any|my|all|the|an?|new|create|add|mark|complete|close|delete|move|remind)\b)(\p{L}+ .{6,}?)(?:\s+[–-]\s*|[,.;]\s+)(?:(?:an?|as a|new) )?task[\s.!]*$/iu,
    'create a task to $1',
  ],
  [/^(?:(?:and|so|ok)[\s,]+)*(?:put|pencil) me (?:down|in) to (?=\p{L})/iu, 'remind me to '],
  [/(?<=\btotal )on (?=(?:those|these|them|that)\b)/giu, 'of '],
  // "Drop the reference visit", but not "drop the samples at the visit"
  [
    /^(?:drop|skip) (?=(?:the|my|our) (?:(?!(?:at|in|to|for|on|with|off|before|after)\b)\p{L}+ ){0,2}(?:visit|meeting|appointment|demo|lunch)(?=[\s.!]*$|,| (?:on|with|at|tomorrow|today)\b))/iu,
    'cancel ',
  ],
  // "Okay, what about Tuam" continues the last question.
  [/^(?:(?:ok(?:ay)?|right|grand|great|good|well|now|so)[\s,.!]+)+(?=(?:and|what about|how about) )/iu, ''],
  // "Call with Una an hour ago"
  [/^(?:an? )?(?:phone |quick |short )?call (?=(?:with|to) .*\b(?:minutes?|hours?) ago\b)/iu, 'log a call '],
  [
    /^(?:an? )?(?:quick |short )?(?:visit|meeting) (?=(?:with|to|at) .*\b(?:minutes?|hours?) ago\b)/iu,
    'log a visit report ',
  ],
  [/^snooze (?=\p{L})/iu, 'push '],
  // "OK, save that task for tomorrow" changes the day of the task in the question.
  [/(?<=^(?:(?:ok|okay|yes|yeah|right|grand)[\s,]+)*save )(?:that|this|the) (?:task|reminder)(?= (?:for|on) )/iu, 'it'],
  // "I'm just out of Tralee Cider, they want a quote"
  [/^(?:(?:i['’]?m|we['’]?re|i am|we are) )?just (?:got )?out of (?!.*\bnote\b)/iu, 'just left '],
  [/ \/ /g, ', '],
  [/(?:for )?(?:the )?rest of (?:the day|today)(?!\p{L})/giu, 'today'],
  [/(?:for )?(?:the )?rest of (?:the|this) (?=week|month|quarter|year)/giu, 'this '],
  [/in the (morning|afternoon|evening) ((?:on )?(?:next |this )?(?:tomorrow|\p{L}{3,6}day))(?!\p{L})/giu, '$2 $1'],
  [/(?<= on) on(?= )/giu, ''],
  [/(?<=\b(?:next|last|past|coming) )fortnight\b/giu, 'two weeks'],
  [/\ball together(?=[\s?.!]*$)/giu, 'altogether'],
  [new RegExp(`(?<=(?<!\\p{L})(?:noon|midday|${hour})) ?-?ish(?!\\p{L})`, 'giu'), ''],
  // "Am I free from two"
  [
    new RegExp(
      `(?<=^(?:(?:and|so) )?(?:am i|are we|is there|anything|what|have i|do i)(?!\\p{L}).*) from (?=${hour}(?!\\p{L})(?!.* (?:to|until|till) ))`,
      'iu',
    ),
    ' after ',
  ],
  // "Because it's the new year, book a lunch with Una"
  [
    /^(?:and |so )?(?:since|because|as|seeing (?:as|that)|now that|given that) (?=\p{L}.{5,} (?:remind|book|create|add|move|push|cancel|schedule|can you|could you)(?!\p{L}))/iu,
    '',
  ],
  // "I'm out of brochures so I need to order more"
  [
    /(?<=\p{L}{2} .{5,}\p{L})(?: and)?,? so (?:i|we)(?:['’]ve| have| need|['’]ll have)(?: got)? to (?=(?:order|send|call|ring|phone|e-?mail|text|buy|bring|print|get|finish|fix|collect|pick up|prepare|write|chase|check|pay)(?!\p{L}))/iu,
    ', remind me to ',
  ],
  // "A visit with Una on Monday at ten for the service plan"
  [new RegExp(`(?<=${meeting} with .* at [^,]{1,14}) for (?=(?:the|our) (?!${dayWords})\\p{L})`, 'iu'), ' about '],
  [/^((?:and |so |ok )?)(?:take|save|leave|keep|record) (?:down )?a (?:quick |short )?note(?= )/iu, '$1make a note'],
  // "With the Lough Derg people"
  [
    /(?<=\b(?:with|from|for|to|at) )the (?!(?:sales|office|service|other|same|right)\b)(\p{L}+(?: \p{L}+){0,2}?) (?:people|lads|crowd|guys|folks)(?!\p{L})/giu,
    '$1',
  ],
  // A new appointment has no title yet.
  [/(?<=\b(?:an?|another) )new (?=(?:\p{L}+ )?(?:appointment|meeting|visit|call|task|reminder)\b)/giu, ''],
  [/(?<!\p{L})mtg(s?)\.?(?!\p{L})/giu, 'meeting$1'],
  [/(?<!\p{L})w\/ ?(?=\p{L})/giu, 'with '],
  [/(?<!\p{L})appt(s?)\.?(?!\p{L})/giu, 'appointment$1'],
  [/(?<!\p{L})(?:tel|phone|telephone)\.? (?:nr|no|num)\.?(?!\p{L})/giu, 'phone number'],
  [/(?<=\b(?:to|as|is) )closed (?=(?:won|lost)\b)/giu, ''],
  // "For a company called Atlantic Bakery"
  [
    /(?<=\b(?:for|from|with|at|to) )(?:an?|this|the|some) (?:new )?(?:company|customer|client|place|crowd|business|firm|outfit) (?:called|named) /giu,
    '',
  ],
  // "The appointment that I have with Una"
  [
    /(?<=\b(?:the|my) (?:\p{L}+ )?(?:meeting|appointment|visit|call|deal|lead|task)) (?:that |which )?(?:i|we)(?:['’]ve| have)(?: got)? (?=(?:with|at|in|on|for|to) )/giu,
    ' ',
  ],
  // "Sometime next week, perhaps on Wednesday"
  [new RegExp(`(?<= )(?:sometime|some time|perhaps|maybe) (?=(?:on |in )?(?:${dayWords}|next)(?!\\p{L}))`, 'giu'), ''],
  [/(?<=\bme )2(?= (?!(?:days?|hours?|hrs?|weeks?|min(?:ute)?s?)\b)\p{L})/giu, 'to'],
  [
    /(?<!\b(?:a|one|two|three|four|five|six|seven|eight|nine|\d+) )\bhundred(?= (?:and )?(?:\p{L}+[ -]){0,2}(?:thousand|grand|million)\b)/giu,
    'a hundred',
  ],
  [/\bpriority (high|medium|low)\b/giu, '$1 priority'],
  [/(?:this day|today) next week/giu, 'today week'],
  [/(?<=\b(?:morning|afternoon|evening)) early(?=[\s.!]*$|,)/giu, ''],
  // "New account Ballydehob Cheese its a dairy in Ballydehob 12 employees"
  [
    /(?<=^[^,]*\b(?:account|customer|prospect|company|client) (?!called |named )[^,]*\p{L}) (?:it['’]?s|it is|they['’]?re|they are) (?=(?:an? )?\p{L}+ )/iu,
    ", it's ",
  ],
  [
    /,? it['’]s an? (dairy|bakery|meat|seafood|beverage) (?:company |firm |place |plant )?in (\p{L}+)/giu,
    ' in $2, $1 industry',
  ],
  [/(?:the )?week after next,? (?:on )?(\p{L}+day)(?!\p{L})/giu, '$1 after next'],
  [/(?<!\p{L})(\p{L}+day),? (?:of |in )?(?:the )?week after next(?!\p{L})/giu, '$1 after next'],
  [/(?<!\p{L})in (?:two|2) weeks(?:['’]? time)?,? (?:on )?(\p{L}+day)(?!\p{L})/giu, '$1 after next'],
  [/(?<!\p{L})(\p{L}+day) in (?:two|2) weeks(?:['’]? time)?(?!\p{L})/giu, '$1 after next'],
  [new RegExp(`(?<=\\bthe )eight(?= of (?:${monthName}))`, 'iu'), 'eighth'],
  // Without a comma, "rank hot" would belong to the record's name.
  [
    new RegExp(
      `(?<=^(?:new|create|add|open)\\b.* (?:lead|deal|opportunity|account|company|customer|prospect) [^?]*[\\p{L}\\d]) (?=${labeledValue})`,
      'giu',
    ),
    ', ',
  ],
  // "Book Helen for ten on Tuesday", "lunch with Marta eleven tomorrow"
  [
    new RegExp(
      `(?<=^(?:(?:so|ok|and|right|then)[\\s,]+)*(?:${booking}).*) for (?=${hour}(?:[\\s.!]*$| (?:today|tomorrow|on|next|\\p{L}+day)(?!\\p{L})))`,
      'iu',
    ),
    ' at ',
  ],
  [
    new RegExp(
      `(?<=${meeting} with .*\\p{L}{3}) (?=${hour} (?:today|tomorrow|(?:on )?(?:next )?\\p{L}+day)(?!\\p{L}))(?<! (?:from|till|until|and|half|past|quarter|between|for|about|around|before|after|minutes|twenty|thirty|forty|fifty|oh) )`,
      'iu',
    ),
    ' at ',
  ],
];

const oppositeLimits: Readonly<Record<string, string>> = {
  under: 'over',
  below: 'over',
  over: 'under',
  above: 'under',
};

/** Writes "leave out the ones under fifty thousand" as "only the ones over fifty thousand". */
const withOppositeLimits = (text: string): string =>
  text.replace(
    /^((?:(?:and|ok|now)[\s,]+)*)(?:leave out|exclude|skip|drop|without|hide|not) (?:the ones|those|the deals|the leads|anything|everything) (under|below|over|above) (?=\S)/iu,
    (_, start: string, limit: string) => `${start}only the ones ${oppositeLimits[limit.toLowerCase()]} `,
  );

/** Four digits that can only be a year are no time. */
const notYear = '(?!19|20)';
const fourDigits = '([01]\\d|2[0-3])([0-5]\\d)(?!\\d)';
const clockAfterDay = new RegExp(
  `(?<=(?:${dayWords}),? )${notYear}${fourDigits}(?:( ?(?:to|until|till|[-–]) ?)${fourDigits})?`,
  'giu',
);
const clockBeforeDay = new RegExp(`(?<![\\p{L}\\p{N}.,:/-]|\\d )${notYear}${fourDigits}(?=,? (?:${dayWords}))`, 'giu');

/** Writes times such as "1400 to 1530" next to a day with colons. Other numbers with four digits can be anything. */
const withColons = (text: string): string =>
  text
    .replace(clockAfterDay, (_, hour, minute, separator, endHour, endMinute) =>
      separator ? `${hour}:${minute}${separator}${endHour}:${endMinute}` : `${hour}:${minute}`,
    )
    .replace(clockBeforeDay, '$1:$2');

/**
 * Writes contractions, days and times in the usual way, as in "I'm free on the 11th at 9:30" for "im free on the
 * eleventh at 0930".
 */
export const withUsualForms = (text: string): string =>
  usualWords.reduce(
    (rest, [pattern, usual]) => rest.replace(pattern, usual),
    withOppositeLimits(withColons(withNumberedDays(withWholeWeekday(withApostrophes(text))))),
  );
