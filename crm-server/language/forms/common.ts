import { compile, phraseSlots, type Reader, type Reading, type Slots } from '../notation.ts';
import type { Name } from '../values/names.ts';
import { joinWords } from '../words.ts';

/** "Morning! What's on today?" But in "morning meetings", the word is a condition. */
const greeting: Reader = (sentence, at) =>
  /^(?:morning|afternoon|evening)$/.test(sentence.words[at]?.text ?? '') &&
  (sentence.followsComma(at + 1) || /^(?:what|who|when|where|how|show|call)$/.test(sentence.words[at + 1]?.text ?? ''))
    ? [{ end: at + 1, found: [] }]
    : [];

const readHer = compile('<pronoun=him: her>');
const readAbsence = compile(
  "(he|she|they) ('s [probably] (busy|engaged|out|away|off|at lunch|in a meeting|on leave|on holiday(s)|sick|ill|not (there|in|available|answering|coming))|can not (make it|come)|{missedCall})|{missedCall}|(engaged|busy) {comma}",
);
const readThere = compile('<pronoun=there: there|here>');
const readThem = compile('<pronoun=him: them>');
const readIt = compile('<pronoun=it: it|this|that|this one|that one|them|these|those>');
const readNeighbor = compile('[the] <pronoun=it: other one|other|next one|next|one after (that|it)|one after>');
/** Types of records without a time of their own, which would say what's next. */
const untimedTypes: readonly unknown[] = ['tasks', 'opportunities', 'leads', 'contacts', 'accounts'];

const readMainContact = compile('[the] main contact');

/** Reads words as the start and end of an appointment. */
function readHours([start, end]: readonly [start: number, end: number], from: number, to: number): Reading {
  const times = { clock: { hours: start, minutes: 0 }, endTime: { hours: end, minutes: 0 } };
  return { end: to, found: Object.entries(times).map(([slot, value]) => ({ slot, value, from, to })) };
}

/** Phrases that many forms contain. */
export const commonPhrases: Slots = {
  greeting,
  mainContact: (sentence, at) =>
    readMainContact(sentence, at).map(({ end }) => {
      const value: Name = { text: 'the main contact', resources: ['contacts'], isWhole: true };
      return { end, found: [{ slot: 'mainContact', value, from: at, to: end }] };
    }),
  /** A contact without a name: "the main contact", "the plant manager" */
  role: (sentence, at) => ['mainContact', 'jobHolder'].flatMap((slot) => sentence.read(slot, at)),
  /** Why the user does something else than a call: "He's busy, text him to call me" */
  absence: (sentence, at) =>
    readAbsence(sentence, at).map(({ end }) => ({
      end,
      found: [{ slot: 'reason', value: undefined, from: at, to: end }],
    })),
  /**
   * "For this Friday" and "on that Friday" are about the day, and "for this lead" about the last lead. But "make that
   * Friday" changes a record.
   */
  it: (sentence, at) =>
    ['days', 'thisRecord', ...(sentence.words[at - 1]?.text === 'on' ? ['nextOfList'] : [])].some(
      (slot) => sentence.read(slot, at).length > 0,
    )
      ? []
      : [...readIt(sentence, at), ...sentence.read('neighbor', at)],
  /** Another record of the last list: "the other one", "the next lead" */
  neighbor: (sentence, at) =>
    readNeighbor(sentence, at).filter(
      ({ end }) =>
        sentence.words[end - 1]?.text !== 'next' ||
        end === sentence.words.length ||
        sentence.read('oneOfType', end).some(({ found: [type] }) => untimedTypes.includes(type?.value)),
    ),
  /** Appointments have no "all day", but a working day is from nine to five. */
  allDay: (sentence, at) => (sentence.wordsOf(at, at + 2) === 'all day' ? [readHours([9, 17], at, at + 2)] : []),
  /** "Block Friday" */
  wholeDay: (_, at) => [readHours([9, 17], at, at)],
  /** "Block Friday afternoon" */
  wholePart: (sentence, at) =>
    sentence
      .read('workHours', at)
      .map(({ end, found: [hours] }) => readHours(hours?.value as readonly [number, number], at, end)),
  /** Another person, described by their relation to this one: "her boss" */
  relative: ({ words }, at) =>
    /^(?:colleagues?|coworkers?|boss|husband|wife|team)$/.test(words[at]?.text ?? '')
      ? [{ end: at + 1, found: [] }]
      : [],
  /** "The contacts there", but not "how many are there" */
  overThere: (sentence, at) => (/^(?:is|are)$/.test(sentence.words[at - 1]?.text ?? '') ? [] : readThere(sentence, at)),
  /** Not in "them both" */
  them: (sentence, at) => {
    const isBoth = sentence.words[at + 1]?.text === 'both';
    if (isBoth) sentence.noteFailure(at + 1);
    return isBoth ? [] : readThem(sentence, at);
  },
  /** Not in "her account" */
  her: (sentence, at) =>
    readHer(sentence, at).filter(({ end }) =>
      ['type', 'field', 'child', 'relative'].every((slot) => sentence.read(slot, end).length === 0),
    ),
  /** "Her deal", but not "her account", which is also a field. */
  ownedType: (sentence, at) =>
    sentence.read('oneOfType', at).filter(({ found: [type] }) => !/^(?:accounts|contacts)$/.test(String(type?.value))),
  end: (sentence, at) => (at === sentence.words.length || sentence.followsComma(at) ? [{ end: at, found: [] }] : []),
  /** The longest first: in "the title of Helen Power at Dunmore to buyer", the company belongs to the record. */
  object: (sentence, at) => sentence.read('anyObject', at).toSorted((one, other) => other.end - one.end),
  /** "Could you tell me who owns it?" But "tell me about it" is a search. */
  question: (sentence, at) =>
    /^(?:who|what|when|where|which|how)$/.test(sentence.words[at]?.text ?? '') ? [{ end: at, found: [] }] : [],
  /** "Check if I'm free on Friday" */
  ownState: ({ words }, at) =>
    joinWords(words.slice(at, at + 2)) === 'i am' || words[at]?.text === 'there' ? [{ end: at, found: [] }] : [],
  comma: (sentence, at) => (sentence.followsComma(at) ? [{ end: at, found: [] }] : []),
  /** "Over the weekend", but in "think it over this weekend", "over" belongs to the verb. */
  duringDays: (sentence, at) =>
    sentence.words[at]?.text === 'during' || sentence.wordsOf(at, at + 2) === 'over the'
      ? sentence.read('days', at + 1)
      : [],
  /** "A task for three", but not "a table for three" */
  forTime: ({ words }, at) =>
    words[at]?.text === 'for' && !/^(?:table|seats?|places?|rooms?)$/.test(words[at - 1]?.text ?? '')
      ? [{ end: at + 1, found: [] }]
      : [],
  ...phraseSlots({
    /** Words without a meaning of their own. */
    opening:
      '(please|(thanks|thank you) [very much|so much|a lot]|hi|hello|hey|ok|okay|so|well|right|and|oh|ah|wait|hang on|actually|sorry|just|also|then|now|kindly|good (morning|afternoon|evening)|{greeting}|{praise}|never mind|' +
      '{polite}|[i] (would like|want|need|have) to [be]|i want|i must|please to|after that|i will|i am going to|let (me|us)|lets|in that case|i am sorry|i mean|i meant|' +
      '[no] (sorry|wait) [no]|oh no|<agree: yes|yeah|yep>|{absence} [so|and|but]|(tell me|let me know|do you know|i would (like|love) to know|i need to know|can you say) [{question}]|((do you have|have you) any idea|any idea|i was wondering|i wonder) {question}|(check|see|tell me|let me know|do you know) (if|whether) {ownState}|sorry (to bother you|for bothering you) [but]|(show|remind) [me] {question}) [{opening}]',
    praise:
      "(lovely|great|perfect|grand|brilliant|super|excellent|good|fine|cool|all right|alright|[that|it] 's (lovely|great|perfect|grand|brilliant|super|excellent|good|fine|right)) {comma}|(lovely|great|perfect|grand|brilliant|super|excellent) (thanks|thank you|cheers)",
    /** "Could you", "can I ask you to" */
    polite:
      '(can|could|would|will) you [please|kindly|maybe|also|just|quickly] [be so kind as to|be able to|mind]|(can|could|may) (i|we) [please|just] [have|get|(ask|get|trouble) you to]|' +
      '(i|we) (want|need|would (like|love)) you to|i (wonder|was wondering|am wondering) if (you|we|i) (could|can|would)|(is it|would it be) possible (to|for you to)|' +
      '[is there] any chance you (could|can)|do me a favor and|i would (appreciate it|be grateful) if you (could|would)',

    closing:
      '(please|<replaces: instead|now>|{insteadOf}|anyway|thanks|thank you [very much|so much]|cheers|then|so|again|{also}|sorry|for me|(if|when) you (can|could|get a (chance|minute|moment)|have (time|a minute|a moment))|if (you do not mind|that is ok|possible)|would you|will you|could you|at the moment|right now|ok|okay) [{closing}]',

    insteadOf: 'instead of ({former=days}|{former=clock}|{former=customer}|{former=amount})',
    also: '<also: too|as well|also>',

    /** The beginning of a question or search. */
    ask:
      '<ask: (show|read|find|list|get|give|display|see|view|fetch|pull up|bring up|look up|look for|search [for]|check|tell) ' +
      '[me|us] [about|(a|the) list of|an overview of]>',
    mine: '<mine: my>',
    /** Records take place only once. */
    repetition:
      '(every|each) [single|other|second|third|{count}] ({unit}|{weekday}|morning|lunchtime|afternoon|evening|night|weekend|weekday)|' +
      '(once|twice|{count} times) (a|per|every) {unit}|(daily|weekly|monthly|quarterly|yearly) {end}',

    is: "'s|are|<was: was|were>",
    itIs: '{it} ({is}|should be|should have been)|<pronoun=it: its>',
    him: '<pronoun=him: him>|{them}|{her}',
    his: '<pronoun=his: his|her|their|its>',
    he: '<pronoun=he: he|she|they>',
    thatDay: '<pronoun=it: (that|the same) day>',
    thatPart: '<pronoun=it: that (morning|afternoon|evening)>',
    /** The day of a new appointment: "at 10 that morning" */
    sameDay:
      '[on|for] {thatDay}|{thatPart}|<pronoun=it: (right|straight|just) after [that|it|this]|afterwards|<afterMeeting: after (the|that) (meeting|visit|appointment|call)|after that>>',
    /** A customer, or the one that the conversation is about. */
    whoever:
      '{parent=customer}|{parent=person} {whereabouts}|{parent=person} (at|from|of) {parent=company}|{parent=role} [(at|in|of|from|for) {parent=company}]|{him}|{thisRecord}|<pronoun=there: there|here>',
    /** Where a person is, as in "Hugh Hayes, Tuam" */
    whereabouts:
      '[in|from|over in] ({town}|{town=county})|(at|from|of|in) ({parent=company}|the ({parent=company}|{parent=kindOfCompany}))',
    /** Another person with the same name: "the other Una O'Sullivan" */
    namesake: '<pronoun=it: the other> {record=person} [{whereabouts}]',
    /** The contacts of a person are those of their company: "her colleague Marta" */
    colleagueOf: '{his} <type=contacts: colleague(s)|coworker(s)|co-worker(s)> [{customer=person}]',
    /** An item of the last list. */
    one: '{position} [{type}] [(in|on) (the|that|this|my) list]',
    /** "The Kerrigan one" of the last list, also if only its customer has that name. */
    namedOne:
      '(the|my) {record=anyTopic} <pronoun=one: one>|the <pronoun=one: one> (for|with|at|from) ({record=customer}|the {record=company})|the <pronoun=one: one> about [the] {record=anyTopic}|the <pronoun=one: one> (in|over in) ({town}|{town=county})|the {town} <pronoun=one: one>|the (<pronoun=one: one> {onDays}|{searchDays} <pronoun=one: one>)|the <type=appointments: <pronoun=one: one> {period=startAt}|{period=startTime} <pronoun=one: one>>',
    ofCustomer: '(for|with|at|of|from|{comma}) {parent=customer}',
    /** One record, without conditions that could be new values: "make the visit to Gerard 3 o'clock" */
    named:
      '{it} [{type}]|<pronoun=it: the|this|that> ({oneOfType}|<type=appointments: [phone] {appointmentsValue}>)|{his} {ownedType}|{one}|[the|my] ({oneOfType}|<type=appointments: {appointmentsValue}>) (for|with|at|of|to) {whoever}|[the|my|our] [{oneOfType}] {record}|(the|our|my) {record=dealInTown}|(the|my) {record=topic} ({task}|{appointment}) [{ofCustomer}|{onDays}]|(the|my) ({task}|{appointment}) (about|called) [the] {record=topic}|{namedOne}',
    /** One record, as in "it", "the second one" or "the meeting with Gerard" */
    anyObject:
      '[the|my|our] <type=appointments: {record=appointmentName}> {onDays}|{named}|[the|my|our] [{oneOfType}] {record} [{ofCustomer}]|(the|my) {record=clearTopic}|the ({record=kindOfCompany}|{record=company}) (in|from) ({town}|{town=county})|{list}|(the|my|our) <type=appointments: [phone] {appointmentsValue}|{record=appointmentName}> {appointmentsAfter}|{colleagueOf}|{namesake}|(my|the) <type=appointments: {period=startTime}>|<type=appointments: {period=timeOfThatDay}>|{namedAppointment}|{record=ownedTopic}|(the|my|our) <type=appointments: {parent=customer} ({kindOfVisit}|{record=appointmentTopic})>|(the|my|our) <type=appointments: {record=appointmentTopic}>',

    /** When a new record begins or is due. */
    moment:
      '[on|for] {day=plainWeekday} {clock=plainHour} [{until}]|{onPartOfDay} {atTime}|{atTime} {onPartOfDay} [for {length}]|{onDay} [{atTime}]|{atTime} [{onDay} [for {length}]]|({sameDay}|then) {atTime}|[{atTime}] {sameDay}',
    onDay:
      '[on|for|at|in|in for|<deadline: by|due|due on|due by|no later than>] [{former=days} {oops} [on|by|due]] {days} [at the latest]|<deadline: by> {period=then}|[on|for] {day=thatWeekday}|{duringDays}|{day=dayAfter}|<deadline: {day=dayBefore}|{day=withinDays}>',
    days: '[sometime|some time|later|earlier] ({period}|{day})|({period}|{day}) (sometime|some time)|<half=pm: {period=tonight}>',
    onPartOfDay: '({onDay}|{day=thisDay}) {daytime}',
    /** "Thursday, no wait, Friday" */
    oops: '(no|sorry|wait|actually|i mean|i meant|or rather) [{oops}]',
    /** "Log a call with Aoife, no, it was Ciara" */
    correctionWord: "{oops} [it (was|is|'s)|make (it|that)]",
    daytime: '[in the] (<half=am: morning>|<half=pm: afternoon|evening>)',
    atTime:
      '(from|between) {clock} (to|until|till|and|-) {endTime=clock}|(at|around|from|{forTime}|by) [about|around|say|lets say] {clock} [{until}]|say [about|around] {clock}|(at|from) {clock=militaryTime} [{until}]|(at|around|from) {clock=mealtime} [{until}]|{exactTime} [{until}]|{clock} (to|until|till|-) {endTime=clock}|{delay}',
    until: '(to|until|till|-) {endTime=clock}|[for] {length}',
  }),
};
