import {
  actor,
  amount,
  begin,
  directions,
  fields,
  fieldValues,
  meeting,
  moment,
  polite,
  record,
  verbs,
} from './changeWords.ts';
import { createPattern } from './longPatterns.ts';
import { dayWords, lengthWords, shiftWords } from './spokenTimes.ts';

const listedValue = [fieldValues.rank, fieldValues.priority, fieldValues.status].join('|');
const value = `(?:${amount}|${moment}|\\d{1,3})`;
const name = "(?!(?:Mon|Tues|Wednes|Thurs|Fri|Satur|Sun)day)\\p{Lu}[\\p{L}’'-]+(?: \\p{Lu}[\\p{L}’'-]+)?";
const stages = 'qualification|site survey|proposal|negotiation';
const anyRecord = `it|that|${record}`;
const chance = '(?: (?:chance|chances|probability|likely|sure))?';
const phoneNumber = '\\+?[\\d(][\\d\\s()-]{6,}\\d';
/** Verbs of tasks that are done. */
const doneVerbs =
  'sent|ordered|booked|paid|fixed|printed|collected|posted|returned|updated|prepared|delivered|gone out';

/** A name without capitals, as speech recognition writes it. */
const anyName = "(?!(?:i|we|you|he|she|it|they|that|this|who)\\b)\\p{L}[\\p{L}’'-]+(?: \\p{L}[\\p{L}’'-]+)?";

/** Words that make a clause of "she can't, make it 12". It names no record. */
const clauseWords =
  'i|you|he|she|it|they|we|that|this|who|can|is|are|was|were|has|have|had|will|want|wants|said|says|rang|called|no|yes|sorry|actually|wait|ok|right|well|grand|create|add|book|remind|log|call|task|new';

const job =
  '(?:\\p{L}+ ){0,2}(?:manager|director|buyer|owner|engineer|supervisor|assistant|accountant|foreman|planner|chef|boss|ceo|cfo|md)|head of \\p{L}+';

/** A record of the shown list. */
const listed = 'the (?:first|second|third|fourth|fifth|sixth|last) one';
const becomes = "(?:['’]s| is| has| went| moved)";

/** Changes of the record that the conversation is about, and plain requests for them. */
const corrections = [
  // "And put it up to 48 thousand"
  [`(?:${verbs}|get|take) (?:it|that)(?: ${directions})* (?:to|at) (${amount})`, 'Change the amount to $1'],
  // "Drop the price of the tunnel freezer to 220k"
  [
    `(?:${verbs}) (?:the )?(?:price|amount|value|budget|revenue) (?:of|for|on) (${record})(?: ${directions})* to (${amount})`,
    'Change the amount of $1 to $2',
  ],
  // "Stage is site survey", "priority should be high"
  [
    `(?:the |its |their )?(?:price|cost) (?:is|should be|has to be|must be)(?: now)? (?:about |around |roughly )?(${amount})`,
    'Change the amount to $1',
  ],
  [
    `(?:the |its |their )?(stage|status|priority|rank|amount|value|budget|close date|closing date|due date) (?:is|should be|has to be|must be)(?: now)? (?:about |around |roughly )?([^?,]{2,40}?)`,
    'Change the $1 to $2',
  ],
  // "Put the tunnel freezer to proposal stage and 250k"
  [
    `(?:${verbs}) (${record})(?: ${directions})* (?:to|at|as|in) (?:the )?(${stages})s?(?: stage)?,? and (?:to |at |for )?(${amount})`,
    'Change the stage of $1 to $2 and the amount to $3',
  ],
  // "The freezer retrofit in Adare is won at 82 thousand", "we won the freezer retrofit for 82k"
  [
    `(${record}) (?:is|was) (?:won|signed) (?:at|for) (${amount})`,
    'Change the status of $1 to won and the amount to $2',
  ],
  [`${actor}?won (${record}) (?:at|for) (${amount})`, 'Change the status of $1 to won and the amount to $2'],
  // "Bump the heat recovery to 90%", "the chances of the tunnel freezer are down to 30%"
  [
    `(?:${verbs}) (${anyRecord})(?: ${directions})* (?:to|at) (\\d+)%${chance}`,
    'Change the win probability of $1 to $2%',
  ],
  [
    `(?:the )?(?:chances?|win probability|probability|odds) (?:of|on|for|with) (?:winning |getting |landing )?(${anyRecord})(?: (?:is|are|now|only|about|up|down|to|at))+ (\\d+)%`,
    'Change the win probability of $1 to $2%',
  ],
  // "I sent the site drawings", "the panels are ordered"
  [
    `${actor}?(?:already )?(?:${doneVerbs}) (?!.* to )(${record})(?: (?:off|over|out|up|back))*`,
    'Mark $1 as completed',
  ],
  // "I sent the price list to Westport Mills"
  [`${actor}(?:already )?(?:${doneVerbs}) (the [^?,]{3,40}?) to ([^?,]{3,40}?)`, 'Mark $1 for $2 as completed'],
  [
    `(${record}) (?:is|are|has been|have been)(?: all| now| finally)* (?:${doneVerbs})(?: off| out| over)?`,
    'Mark $1 as completed',
  ],
  [
    `${actor}never got (?:to|around to|round to) (${record}), (?:so )?(?:push|move|put) (?:it|them|that)(?: ${directions})* to (${moment})`,
    'Push $1 to $2',
  ],
  // "The tunnel freezer is gone, we lost it on price", "they picked somebody else for the tunnel freezer"
  [
    `(?!.*\\b${meeting}\\b)(${record})(?: is (?:gone|over|dead|finished))?,? (?:and |but |because )?(?:i|we) lost it(?: (?:on|to|over|because) [^?]+?)?`,
    'Change the status of $1 to lost',
  ],
  [
    `(?:they|he|she) (?:picked|chose|went with|took) (?:some(?:body|one) else|a competitor|another (?:company|supplier)) (?:for|on) (${record})`,
    'Change the status of $1 to lost',
  ],
  // "The reference visit is in the office instead"
  [
    `((?:the|my|our) (?:[^?,]{2,40} )?${meeting}(?: with [^?,]{3,30}?)?) (?:is|will be)(?: now)? (?:in|at) ((?:the|their|our|my) [^?,]{3,40}?) (?:instead|now)`,
    'Change the location of $1 to $2',
  ],
  // "The meeting with Eoin tomorrow will take place at his office"
  [
    `((?:the|my|our) (?:[^?,]{2,40} )?${meeting}(?: [^?,]{3,50}?)?) (?:will take place|takes place|is taking place) (?:at|in) ([^?,]{3,50}?)`,
    'Change the location of $1 to $2',
  ],
  // "We will need three hours for the reference visit", "book an extra hour for it"
  [`(?:i|we)(?:['’]ll| will)? need (${lengthWords}) for (${anyRecord})`, 'Make $2 $1'],
  [
    `(?:book|add|plan|allow|give me)(?: in)? (?:another|an extra|an additional|a further) (hour|half hour|half an hour|\\d+ minutes) (?:for|to) (${anyRecord})`,
    'Move $2 by an $1 longer',
  ],
  // "Make the sales meeting two hours long"
  [`make (${anyRecord}) (${lengthWords}) long`, 'Make $1 $2'],
  // "The team call is off", "the temperature monitoring deal fell through"
  [`(${record}) (?:is|are)(?: now)? off`, 'Mark $1 as canceled'],
  [
    `(?!.*\\b${meeting}\\b)(${record}) (?:fell through|went elsewhere|went (?:to|with) (?:some(?:body|one) else|a competitor)|is (?:gone|a goner)|didn['’]?t happen)`,
    'Change the status of $1 to lost',
  ],
  // "I sold the service plan to Tipperary Bakehouse"
  [`${actor}sold (${record}) to ([^?,]{3,40}?)(?: for (${amount}))?`, 'Mark $1 deal with $2 as won'],
  // "I've done order sample panels"
  [
    `${actor}(?:done|finished|completed) (?!it\\b|this\\b|that\\b|the\\b|my\\b|all\\b|everything\\b|with\\b)([^?,]{8,60}?)`,
    'Mark the $1 task as completed',
  ],
  // "Mark extend the compressor quote done"
  ['mark (?!it\\b|this\\b|that\\b|the\\b)([^?,]{4,60}?) (?:as )?(?:done|finished|completed?)', 'Mark $1 as completed'],
  [`${actor}didn['’]?t get (${record})`, 'Change the status of $1 to lost'],
  [`${actor}?lost (${record}) to ([^?]+?)`, 'Change the status of $1 to lost, to $2'],
  [
    `${actor}(?:got|landed|bagged|secured) ((?:the|that) [^?,]{3,60}?) (?:job|order|contract)((?: (?:in|at|with|for) [^?,]{3,40})?)`,
    'Mark $1 deal$2 as won',
  ],
  // "The credit limit task can be ticked off"
  [`(${record}) can be (?:ticked off|crossed off|checked off|closed|marked (?:as )?done)`, 'Mark $1 as completed'],
  [
    `(?!(?:it|that|this|the|my|our|they|he|she)\\b)([^?,]{6,50}?) can be (?:ticked off|crossed off|checked off|closed|marked (?:as )?done)`,
    'Mark the $1 task as completed',
  ],
  // "Cross off order sample panels"
  [`(?:tick|cross|check) off (?!(?:it|that|this|the|my|our|all)\\b)([^?,]{6,50}?)`, 'Mark the $1 task as completed'],
  // "Order sample panels can wait until Friday", "order sample panels is high priority"
  [
    `(?!(?:it|that|this|the|my|our|they|he|she)\\b)([^?,]{6,50}?) can wait (?:until|till) (${moment})`,
    'Push the $1 task to $2',
  ],
  [
    `(?!(?:it|that|this|the|my|our|they|he|she|its|make|set)\\b)((?:\\p{L}+ ){2,6}?)is (high|medium|low|top) priority(?: now)?`,
    'Change the priority of the $1task to $2',
  ],
  // "Change the due date of the task to collect load data to Friday"
  [
    `(?:change|set|move) the (${fields}) of the (task|to-?do|reminder) to (\\p{L}+ [^?]{3,50}?) to ([^?]+?)`,
    'Change the $1 of the $3 $2 to $4',
  ],
  // "The compressor deal won't close until March"
  [
    `(${record}) (?:won['’]?t|will not|isn['’]?t going to) close (?:until|till|before) (${moment})`,
    'Change the close date of $1 to $2',
  ],
  // "Tomorrow's visit needs to be an hour earlier", "shorten it to an hour"
  [
    `(?:[^,?]{3,40}, )?(${record}) (?:(?:needs|has) to be|must be|should be|will be|can be|is)(?: now)? (${shiftWords}) (earlier|later|longer|shorter)`,
    'Move $1 by $2 $3',
  ],
  [`(?:shorten|cut|extend|lengthen|stretch) (${anyRecord}) to (${lengthWords})`, 'Make $1 $2'],
  [`(?:extend|lengthen|stretch) (${anyRecord}) by (${lengthWords})`, 'Move $1 by $2 longer'],
  [`shorten (${anyRecord}) by (${lengthWords})`, 'Move $1 by $2 shorter'],
  // "Gerard can't do Tuesday, can we say Wednesday instead"
  [
    `(?:with )?(${anyName}) (?:can['’]?t|can ?not|won['’]?t be able to) (?:do|make) (${dayWords})[,.;]? (?:so |but )?(?:(?:can|could) (?:you|we) |let['’]?s |he |she )?(?:say|do|make it|go for|try|can do|could do|move it to) (${moment})(?: instead)?`,
    'Move the meeting with $1 $2 to $3',
  ],
  // "Aoife can't make 9.30, move it to 11"
  [
    `(?:with )?(${anyName}) (?:can['’]?t|can ?not|won['’]?t be able to) (?:do|make) [^,;?]{1,20}?[,;]? (?:so |but )?(?:(?:can|could) (?:you|we) |let['’]?s |he |she )?(?:say|do|make it|go for|try|can do|could do|move it to|push it to) (${moment})(?: instead)?`,
    'Move the meeting with $1 to $2',
  ],
  [`(?:change|set|move) the (?:start(?:ing)? )?time (?:of|for) (${anyRecord}) to (${moment})`, 'Push $1 to $2'],
  // "Boning hall measurements, make that 2 o'clock"
  [
    `(?![^,]*\\b(?:${clauseWords})\\b)([^,?]{6,50}), (?:make|move|change|push) (?:it|that|them)(?: ${directions})*(?: to)? (${moment})`,
    'Push $1 to $2',
  ],
  // "Kerrigan want to hold off on the compressor exchange until April"
  [
    `(${anyName}) (?:wants?|needs?) to (?:hold off on|put off|delay|postpone|push) (${record}) (?:until|till|to) (${moment})`,
    'Push $2 with $1 to $3',
  ],
  [
    `(?:[^,?]{2,40} (?:wants?|needs?) to )?(?:hold off on|put off|park) (${record}) (?:until|till|to) (${moment})`,
    'Push $1 to $2',
  ],
  // "The close date for the pier cold room moved to March 15"
  [
    `(?:the )?(stage|status|priority|rank|amount|value|budget|close date|closing date|due date) (?:of|for|on) (${record}) (?:has |is |was |got )?(?:now |been )*(?:moved|changed|pushed|gone|went|increased|reduced|up|down|now)(?: up| down| out| back)? to ([^?]{2,40}?)`,
    'Change the $1 of $2 to $3',
  ],
  [
    `give (${record}) (?:an? )?(high|medium|normal|low|top) priority((?: and [^?]+?)?)`,
    'Change the priority of $1 to $2$3',
  ],
  // "Add the phone number 021 555 6677 to Kinsale Poultry"
  [
    `add (?:the |an? |this |his |her |their )?(?:new )?(mobile|phone|office|e-?mail)(?: number| address)?:? (\\S*@\\S+|${phoneNumber}) (?:to|for) ([^,?]{3,40}?)`,
    'Change the $1 of $3 to $2',
  ],
  [
    `add (?:the |an? |this )?(?:new )?(mobile|phone|office|e-?mail)(?: number| address)? (?:to|for) ([^,:?]{3,40}?)[,:]? (\\S*@\\S+|${phoneNumber})`,
    'Change the $1 of $2 to $3',
  ],
  [`(?:rename|change the name of) (${record}) (?:to|as) ([^?]+?)`, 'Change the name of $1 to $2'],
  // "Ronan Kerrigan changed his number, the new one is 087 999 0000"
  [
    `([^,?]{3,40}?) (?:has )?changed (?:his|her|their) (?:mobile |phone )?number,? (?:the new one|it)(?:['’]s| is)(?: now)? (${phoneNumber})`,
    'Change the mobile of $1 to $2',
  ],
  [
    `update ([^:,?]{3,40}): (?:he|she)(?:['’]s| is) (?:now )?(?:the |an? )?(?:new )?(${job})`,
    'Change the job title of $1 to $2',
  ],
  // "Helen Power got a new job, she's bakery director now"
  [
    `([^,?]{3,40}?) (?:has |has got |got )(?:an? )?(?:new (?:job|role|position)|promotion|promoted),? (?:and )?(?:he|she)['’]?(?:s| is) (?:now )?(?:the |an? )?(${job})(?: now)?`,
    'Change the job title of $1 to $2',
  ],
  // "Set the task to collect load data to high priority"
  [
    `(?:put|mark|make|set|flag) the (task|to-?do|reminder) to (\\p{L}+ [^,?]{3,50}?) (?:as |to )?(high|medium|normal|low|top) priority`,
    'Change the priority of the $2 $1 to $3',
  ],
  // "Put send revised quote as high priority"
  [
    `(?:put|mark|make|set|flag) (?!(?:it|that|this)\\b)([^,?]{4,60}?) (?:as |to )?(high|medium|normal|low|top) priority`,
    'Change the priority of $1 to $2',
  ],
  // "Change the sample panels task to order six panels"
  [
    `(?:change|rename) (the (?!${fields} )[^?]{3,50} (?:task|to-?do|reminder)) to (?!(?:\\d|${listedValue}|done|completed?|${moment})(?!\\p{L}))(\\p{L}+ [^?]+?)`,
    'Change the subject of $1 to $2',
  ],
  [`(${record}) (?:is not|isn['’]?t) urgent(?: any ?more| now)?`, 'Change the priority of $1 to medium'],
  // "Gerard's new number is 087 222 3344", "Helen is on 086 555 1234 now"
  [`([^,?]{3,40}?)['’]s (?:new )?number(?: is|:)?(?: now)? (${phoneNumber})`, 'Change the mobile of $1 to $2'],
  [
    `([^,?]{3,40}?)(?:['’]s)? (?:new )?(mobile|phone|office)(?: number)?(?: has| is|['’]s)? (?:changed|moved|now)(?: to| is)? (${phoneNumber})`,
    'Change the $2 number of $1 to $3',
  ],
  [`([^,?]{3,40}?) is (?:now )?on (${phoneNumber})`, 'Change the mobile of $1 to $2'],
  [`(?:its|their|the) (?:web ?site|homepage) is (\\S+)`, 'Change the website to $1'],
  // "Kinsale Poultry moved, their new address is 12 Pier Road"
  [
    `(?:the|their|his|her) (?:new )?address (?:is|has changed to|changed to)(?: now)? ([^?]{5,}?)`,
    'Change the address to $1',
  ],
  [
    `(?!(?:what|is|if|do|does)\\b)([^,?]{3,40}?)(?:['’]s)?(?: (?:have |has )?moved)?,?(?: and| the| their| his| her)* (?:new )?address (?:is|has changed to|changed to)(?: now)? ([^?]{5,}?)`,
    'Change the address of $1 to $2',
  ],
  // "Make it nine and a half" after 8,500
  [`make (?:it|that) (\\d+) and a half`, 'Change the amount to $1.5'],
  // "They said 18 actually", "Wednesday, I mean"
  [`(?:they|he|she|it|i) (?:said|meant) (${value})[,.]? (?:actually|sorry|instead|now|not [^?]+)`, 'Make it $1'],
  [
    `(?:it|that) (?:was|is|should be|should have been) (${value})[,.]? (?:actually|sorry|though|not [^?]+)`,
    'Make it $1',
  ],
  [
    `(?:(?:sorry|no|actually|oops|wait|oh)[\\s,.]+)+(?:it|that) (?:should be|should have been|has to be|was|is) (?:on |at |for )?(${value}|the \\d{1,2}(?:st|nd|rd|th))`,
    'Make it $1',
  ],
  [`(?:i(?:['’]ve)? )?(?:done|did|finished) (?:that|it)(?: one)?(?: now| already)*`, 'Mark it as completed'],
  [`(?:his|her|their|the) (?:surname|last name|first name|name)(?:['’]?s| is) (${name})(?: with [^?]+)?`, 'No, $1'],
  // "Helen Power is now the general manager", "she's a buyer, actually"
  [
    `(${anyName}) (?:is now|is the new|has become|became|(?:was|got|has been) (?:promoted|made|moved up)(?: to)?) (?:the |an? )?(?:new )?(${job})(?: now| there)?`,
    'Change the job title of $1 to $2',
  ],
  [
    `(?:he|she)(?:['’]s| is) (?:now |the |an? |new )+(${job})(?:,? (?:actually|now|there))?`,
    'Change the job title to $1',
  ],
  [
    `(?:it|that)(?:['’]s| is| has)(?: now| gone| moved)* (?:in|at|to) (?:the )?(${stages})s?(?: stage)?`,
    'Change the stage to $1',
  ],
  [`(?:it|that)(?:['’]s| is) (?:now )?(?:at |on )?(${moment})(?: now,? not [^?]+| now|,? not [^?]+)`, 'Make it $1'],
  // "The tunnel freezer is gone to 260"
  [
    `(${record}) (?:is|has|went|goes)(?: gone| now| up| down)*(?: to|(?<=\\b(?:deal|opportunity) is now)(?: at)?) (\\d{3})`,
    'Change the amount of $1 to $2',
  ],
  [
    `(?:put|set|do|shift|slide) (?:it|that)(?: (?:in|down))*(?: ${directions})* (?:to|at|for|on) (${moment})`,
    'Move it to $1',
  ],
  [`(?:rebook|rearrange|reorgani[sz]e) (${anyRecord}) (?:for|to|on) (${moment})`, 'Move $1 to $2'],
  [`(?:it|they|that)(?:['’]ve| have| has)? (?:went|gone|turned) (?:cool|cold)`, 'Change the rank to cool'],
  ['with (high|medium|normal|low|top) priority', 'Make it $1 priority'],
  [`lower the priority (?:of|on|for) (${record})`, 'Change the priority of $1 to low'],
  [`raise the priority (?:of|on|for) (${record})`, 'Change the priority of $1 to high'],
  // "Take 30 minutes off the site visit", "the visit is only an hour"
  [`(?:take|knock|cut) (${lengthWords}) off (${anyRecord})`, 'Move $2 by $1 shorter'],
  [`(${record}) (?:is|takes|lasts|will be|will take)(?: only| just)+ (${lengthWords})`, 'Make $1 $2'],
  [`(${record}) (?:takes|lasts|will be|will take|will last) (${lengthWords})`, 'Make $1 $2'],
  [`(?:(?:i|we) )?(?:need|want) (${record}) (${shiftWords}) (earlier|later|longer|shorter)`, 'Move $1 by $2 $3'],
  // "The Kerrigan deal slipped a month"
  [
    `(${record}) (?:(?:has|is|was|got) )?(?:slipped|moved|pushed|delayed|postponed)(?: (?:out|back))?(?: by)? (${shiftWords})`,
    'Push $1 back by $2',
  ],
  // "The cold room now stands at 45k", "it went from 42 to 39 thousand"
  [
    `(${record})(?: now)? (?:stands|sits|comes|came)(?: now| in| out)* (?:at|to) (${amount})`,
    'Change the amount of $1 to $2',
  ],
  [
    `(${record}) (?:went|is gone|has gone|changed|moved) from [^?]{1,20} to (${amount})`,
    'Change the amount of $1 to $2',
  ],
  [
    `(?:it|that)(?:['’]ll| will|['’]s|)(?: only| just)? (?:take|takes|last|lasts|be|run)(?: only| just)? (${lengthWords})`,
    'Make it $1',
  ],
  [`that['’]s (${lengthWords})`, 'Make it $1'],
  [`(${record}) (?:is|was|starts)(?: now)?(?: at| on)? (${moment}),? not [^?]+`, 'Push $1 to $2'],
  [`(?:that['’]?s|that is) (?:wrong|not right|not it)[,.;]? (?:it['’]?s|it is|it should be) (${value})`, 'Make it $1'],
  [
    `(?![^,]*\\b(?:${clauseWords})\\b)([^,?]{6,60}?)(?: has| have)? (?:moved|gone|went) (?:to|into) (?:the )?(${stages})s?(?: stage)?`,
    'Change the stage of $1 to $2',
  ],
  // "The second one is gone to 30 thousand"
  [`(${listed})${becomes}(?: (?:gone|now|up|down|at|to|worth))* (${amount})`, 'Change the amount of $1 to $2'],
  [`(${listed})${becomes}(?: now)? (hot|warm|cool)`, 'Change the rank of $1 to $2'],
  [`(${listed})${becomes}(?: now)? (high|medium|low) priority`, 'Change the priority of $1 to $2'],
  [`(${listed})${becomes}(?: (?:gone|now|in|at|to|the))* (${stages})s?(?: stage)?`, 'Change the stage of $1 to $2'],
  // "And eighty percent", after another change. Percentages have digits here.
  [
    `(?:(?:with|at|make it|(?:it|that)(?:['’]s| is)(?: now)?(?: at)?|we['’]re(?: at)?) )?(\\d{1,3})%(?: sure| likely| probability| chance)?`,
    'Change the win probability to $1%',
  ],
  // "Do them all on Monday"
  [`do (them)(?: all| both)? (?:on )?(?=(?:${dayWords})(?!\\p{L}))(${moment})`, 'Move $1 to $2'],
  // "It's worth 50 grand", "and it closes at the end of March"
  [`(?:it|that)(?:['’]s| is)(?: now)? worth (${amount}|\\d{3})`, 'Change the amount to $1'],
  [`(${record}) is(?: now)? worth (${amount}|\\d{3})`, 'Change the amount of $1 to $2'],
  [`(?:it|that)(?: now)? closes(?: (?:on|at|in|by))? (${moment})`, 'Change the close date to $1'],
  [
    `(?:${verbs}) (?:the )?(?:price|amount|value) (?:of|for|on) (${record}) (?:up|down)(?: a bit| a little| slightly)?`,
    'Change the amount of $1',
  ],
  // "I'm running late, push my next one back half an hour"
  [`(?:[^,?]{3,40}, )?(push|move|bring|shift) my next one ([^?]+?)`, '$1 my next meeting $2'],
  [`(${value})[,.]? (?:i mean|i meant|sorry|rather)`, 'No, $1'],
  // "She works at Ennis Poultry"
  [`(?:he|she) works (?:at|with|for|in) ([^?,]{3,40}?)`, "It's for $1"],
  // "Put Eoin instead of Marta", "swap Marta for Eoin"
  [
    `(?:actually |no,? |sorry,? )*(?:(?:put|use|take|have|make it|it['’]s|with) (?:in )?)?(${name}) instead(?: of ${name})?`,
    'No, $1',
  ],
  [`(?:actually |no,? |sorry,? )*(?:put|use|take|have) (${anyName}) instead of ${anyName}`, 'No, $1'],
  [
    `(?:actually |no,? |sorry,? )*(?:it['’]s |it is |it should be |that['’]s )(?:with |for )?(${name}),? not (?:with |for )?${name}`,
    'No, $1',
  ],
  [`(?:actually |no,? |sorry,? )*(?:change|swap|switch|replace) ${name} (?:to|for|with|by) (${name})`, 'No, $1'],
  [`(?:make|mark) (it|this|that) an? (${listedValue})(?: one| lead| task| deal)?`, 'Make $1 $2'],
].map(
  ([pattern = '', request = '']) =>
    [createPattern(`${begin}${pattern}${polite}`, pattern.includes(name) ? 'su' : 'isu'), request] as const,
);

/**
 * Returns a plain request for a change in a few words, such as "stage is site survey", "Eoin instead of Marta" or
 * "Wednesday, I mean". Undefined for other utterances.
 */
export function toShortChange(text: string): string | undefined {
  // Capitals distinguish names, except at the beginning.
  const sentence = text.replace(
    /^\p{Lu}(?=(?:ctually|o|orry|ut|se|ake|ave|t|ith|hange|wap|witch|eplace)\b)/u,
    (letter) => letter.toLowerCase(),
  );
  for (const [findPattern, replacement] of corrections) {
    const pattern = findPattern(sentence);
    if (pattern) return sentence.replace(pattern, replacement);
  }
  return undefined;
}
