/*
 * Recognizes sentences that ask for something new or report something done: tasks, appointments,
 * call reports, notes, deals, leads, accounts and contacts. Small phrases read a kind of record, a
 * customer, a moment or the user's own text, larger phrases join them into details in free order,
 * and the forms join these into whole sentences. Nearly all of this shares the form "Create Sales
 * Records", so the `type` or `child` slot, not the form's name, tells which record is meant. Slots
 * such as {moment}, {whoever} and {comma} come from the common phrases and must be available too.
 * Looser patterns for errands are a separate export, so that clearer meanings can go first.
 */
import { compile, phraseSlots, type Slots } from '../notation.ts';
import type { Forms } from './form.ts';

/**
 * Used by `visitOfList`, which accepts a position only if the next word is "visit", "meeting",
 * "appointment" or "call". {position=lastItem} stores its value under `position` as well, so the
 * caller needs no second case. The noun is checked at `end` and then included: if the position
 * ends before word 3 and word 3 is "visit", the new reading ends at 4 and keeps the found
 * position. The plural "visits" gives no reading, since one report belongs to one appointment.
 */
const readPosition = compile('{position}|{position=lastItem}');
/**
 * Takes the verb alone; the `log` slot decides first whether "write" or "draft" may count as one.
 * That check looks for "up", "report" or "reports" anywhere later in the sentence, not just in the
 * next word: in "write a short call report", word 4 is enough to let "write" at word 0 through.
 * "Log", "record" and "file" skip the check. "Up" is optional here, so that "write" can be
 * followed by "a report" as well as by "up the call".
 */
const readLog = compile('log|record|write [up]|file|draft');

/**
 * The functions come first because they look at neighboring words or at found slots, which a
 * pattern can't; a phrase with the same name further down would replace them. Lists such as
 * {customers}, {anyDetails} and {dealDetails} read one detail and then themselves, so a new detail
 * must take at least one word, or the reading wouldn't advance. {comma} takes none. {companions}
 * must end with "and" or "plus": in "with Ciara, Tomasz and Donal", the comma leads to Tomasz and
 * "and" to Donal, but "with Ciara, Tomasz" has no companions. {timedDetails} needs a day or period
 * and also a `clock` or `exactTime`; an `endTime` alone isn't enough.
 */
export const createPhrases: Slots = {
  /** "Write an email" isn't a report, unlike "write a call report" and "write up the call". */
  log: (sentence, at) =>
    /^(?:write|draft)$/.test(sentence.words[at]?.text ?? '') &&
    !sentence.words.some(({ text }, index) => index > at && /^(?:up|reports?)$/.test(text))
      ? []
      : readLog(sentence, at),
  /** A "repair visit" is at a customer, unlike other appointments with a name of their own. */
  visitValue: (sentence, at) => (sentence.words[at]?.text === 'visit' ? sentence.read('appointmentsValue', at) : []),
  /** "The buyer is Paul Nolan", but "the owner is Paul Nolan" can also change this field. */
  plainTitle: (sentence, at) => (sentence.read('field', at).length > 0 ? [] : sentence.read('clearJobTitle', at)),
  /** "The first visit" */
  visitOfList: (sentence, at) =>
    readPosition(sentence, at).flatMap(({ end, found }) =>
      /^(?:visit|meeting|appointment|call)$/.test(sentence.words[end]?.text ?? '') ? [{ end: end + 1, found }] : [],
    ),
  /** "And one to order ice", but not "and one to the distillery" */
  action: (sentence, at) =>
    /^(?:the|a|an|my|our|his|her|their)$/.test(sentence.words[at]?.text ?? '') ? [] : sentence.read('subject', at),
  /** Details with both a day and a time. Without these, "meeting with Helen" is a search. */
  timedDetails: (sentence, at) =>
    sentence
      .read('allDetails', at)
      .filter(({ found }) =>
        [/^(?:day|period)$/, /^(?:clock|exactTime)$/].every((slots) => found.some(({ slot }) => slots.test(slot))),
      ),
  ...phraseSlots({
    /** "Create a new …" */
    create:
      '((create|draft|add|set up|fix up|schedule|book|arrange|organize|organise|plan|new|open a new|start|squeeze in|fit in|(note|write|jot) down|put [in|down|me down for]) [me] [a|an|another|the|my]|(make|set) [me] [a|an|another]|a|an|another) [new|quick|first|next]|' +
      "i need (a|an|another) [new|quick]|(i have [got]|i got|there 's) a new",
    /** The customer and moment of a new record, in any order. */
    customerDetail:
      '(with|for) {companion=person} and {him}|{parent=guest} [{companions}]|<pronoun=there: there|here>|in ({town}|{town=county})|(in|at) {town=newPlace}|location {town=anyPlace}|{town} {end}|in {parent=placeOfCompany}|with {position}|(about|regarding) ({thisRecord}|{it})|(with|for|at|to|from) ({whoever} [{companions}]|{thisRecord=theRecord}|{it}|{position=item}|the ({parent=record} {oneOfType}|{parent=wholeName})|{parent=jobHolder})|(in|on|to) (my|the) (calendar|diary|agenda)',
    /** More people at a meeting, as in "with Ciara, Tomasz and Donal" */
    companions:
      '[{comma}] (and|plus) [with] {companion=otherPerson} [{companions}]|{comma} {companion=otherPerson} {companions}',
    customers: '{customerDetail} [{customers}]',
    /** The purpose of an appointment, as in "a visit to Dunmore on Friday, bring the samples" */
    aim: 'to {purpose}|{topicOf} {matter}|{comma} ({purpose}|{customerWish})',
    /** Everything about a new appointment, in any order */
    appointmentDetail:
      '{customerDetail}|[{comma}] {moment}|[{comma}] {allDay}|[on|for] {partOfDay=halfDay}|[{comma}] [it|that] [will|should] (takes|take|lasts|last|for|taking) [about|around] {length}|{comma} {clock} {until}|to {purpose}|{topicWord} {matter}|{comma} ({customerWish}|{taskName}) {end}',
    /** "Of" can also be a part of the topic. */
    topicWord: 'about|regarding|re [:]|called|saying|[with] [the|a] (subject|title|topic|theme) [is|:]',
    anyDetails: '{appointmentDetail} [{anyDetails}]',
    allDetails: '[of {matter}] {anyDetails}',
    details:
      '{customers} [{moment} [{customers}]]|{moment} [{customers}]|{onDay} {customers} {atTime}|{atTime} {customers} {onDay}',
    intro: 'to|that (i|we) (have|need) to|{topicOf}',
    topicOf: ':|about|of|called|saying|that|regarding|re [:]|[with] [the|a] (subject|title|topic|theme) [is|:]',
    /** The user's own text and the moment of the record, as in "call Gerard tomorrow about the quote" */
    subject:
      '{text} {dueDetails} [{comma} {parent=customer}]|{text} ({moment}|[on] {partOfDay}) ({reason}|{place})|{text}',
    dueDetails: '({moment}|[on] {partOfDay}) [{priority}]|{priority} [{moment}]',
    priority:
      '[with] [a] {tasksValue} priority|[with] priority {tasksValue}|{urgent}|(it|this|that) {is} ({urgent}|[a] {tasksValue} priority)',
    task: '<type=tasks: task|to-do|todo|reminder>',
    gathering:
      '(<type=appointments: [appointment for (a|an)] [phone|quick|follow up] {appointmentsValue}>|{appointment}) [for me]',
    addTask: '(add|create|make|set) [me] [a|the] {task} [(for|about) (it|that|this)]',
    /** Appointments whose name is their subject. */
    meal: '<type=appointments: <text: (lunch|coffee|breakfast|<half=pm: dinner>) [{appointmentsValue}]|(video|conference|online|teams|zoom) {appointmentsValue}>>',
    report:
      '<type=callReports: call report [(for|about|on|from) (the|my|our) {callReportsValue}]|[phone|quick|short|long] {callReportsValue} [report] [(for|about|on|from) (the|my|our) (visit|meeting|call)]|report (about|on|for) (the|my|our) {callReportsValue}|lunch|coffee|dinner>',
    met: '<type=callReports: [i|we] [have] [just] ({pastVisit} [to|with]|had (a [good|great|quick|short|long] [phone] {callReportsValue}|[a [quick|good]] (lunch|coffee|breakfast|dinner|chat|word) with)|(was|been) (with|at|in|to)|was [just] {pastVisit} (to|with)|[am] (finished|done) [with] [(the|my|our|a) ([phone] {callReportsValue}|{visitName})] (with|at)|left|(came|come|[am] [just]) out of (a|the|my) {callReportsValue} with|([got] off|[am] off) the {callReportsValue} (with|to)|(took|got) a {callReportsValue} from)>',
    visitDetails:
      '({him} [back] [{companions}]|{customers} [back] [and (met|saw|spoke to) {parent=person} [{companions}]]) [for (<text: lunch|coffee|breakfast|dinner>|a <text: coffee|chat>)] [just now|earlier|a (minute|while) ago] [({moment}|{partOfDay}|{delay=ago}) [for [a] <text: lunch|coffee|breakfast|dinner|chat>] [{customers}] [and (met|saw|spoke to) {parent=person} [{companions}]]]|({moment}|{partOfDay}) ({him}|{customers})',
    newNote:
      '((add|create|make|save|write [down]|leave|take|put) [a|an|another|the|my]|[a|an|another]) [new|quick] <child=Note: note>',
    wantsToMeet:
      '({parent=customer}|<pronoun=him: he|she|they>) (want(s)|would like|need(s)|asked|agreed|has agreed) [me|us] to <type=appointments: meet|see|have a meeting|meet up|visit|come [over|by|out|round]> [with] [me|us]',
    bookIt:
      '({comma}|and|so) [please|can you] ({create} {gathering}|(book|schedule|put|pencil) (it|that|him|her|them) [in]) [for]',
    inCalendar:
      '[{comma}|and] [please|can you] ((put|add|note) (it|that|this) [down] (in|to|on) (my|the) (calendar|diary|agenda)|(book|schedule) (it|that|this)|put (it|that) in)',
    blockedTime:
      '{onDay} {wholePart}|[out|off] (the|this|that|my) {wholePart}|[{length}] {dayAndTime}|({onDay}|[on|for] {period=dayRange}) {wholeDay}',
    dayAndTime:
      '[on|for] {day=plainWeekday} {clock=plainHour}|{onPartOfDay} {atTime}|{atTime} {onPartOfDay}|{onDay} {atTime}|{atTime} {onDay} [for {length}]|{onDay} {allDay}|{allDay} {onDay}',

    /** The user's own appointments: "dentist", "team lunch", "internal meeting with Orla", "flight to Dublin" */
    ownEvent:
      "{eventName} {visitValue}|{eventName} ['s] [appointment|meeting|call|visit|lunch|dinner|breakfast|coffee|training] [with {colleague}]|" +
      '(travel|drive|flight|trip|conference|training|fair|trade fair|exhibition) [(to|in|at) ({town}|{town=newTown}|the {eventName})]',
    /** The user's text about a call, visit or customer. Without a word before it, the name must be complete. */
    remarks:
      '[{comma}|and] {itIsDone}|{comma} {attendees} [{remarks}]|{spoken}|[and] {commentStatement}|{comma} {reportText}|<text: {missedCall}>|<text: {allGood}>',
    /** Speech has no comma before it: "just left Kerrigan all good" */
    allGood: '(all|everything) [is|was|went] (good|fine|well|ok|okay|great)|[it] went (well|fine|great)',
    /** After "I've called him": the task is done, and not only the call. */
    itIsDone:
      "<text: <completed: [so] ((it|that) 's [now] [all] (done|finished|completed|sorted|dealt with|taken care of)|[all] (done|sorted))>>",
    /** "Ronan and Lucia were there" */
    attendees:
      '{companion=person} [{companions}] ((was|were) (there|present|with (me|us)|in the meeting)|joined [(me|us)]|came) [too|as well|along]',
    spoken:
      '(:|saying that|saying|that says|that|note [that]|(subject|title|topic) [is|:]) {comment}|(about|regarding) ({briefMatter} {duration}|{wholeMatter})',
    writeReport:
      '[please|[i] (need|want) to|can you] ((write|create|make|add|log|do) [me] (a|the|my) [call|visit] report [about it]|log (it|that|this))',

    dealDetail:
      '((from|via|through) [a|an|the]|source [is|:]) {leadSource}|{comma} {parent=person} {end}|rank [is|:] {leadsValue}|[{comma}|and] {parent=customer} {is} (the|our) contact [person]|[and] [{itIs}] [about] <filterField=WinProbability: {amount=evenChance}>|(for|with|at|from|contact [is|:]) ({whoever}|{it})|{parent=wholeCustomer}|{leadsValue} {end}|it {is} [a] ({leadsValue}|{opportunitiesValue})|(in|{comma}|[{comma}] stage [is|:]) {opportunitiesValue} [stage]|' +
      '{dealClosing}|[{comma}|and] {likely} (in|by|at|around|on) ({days}|{period=wholeYear})|(in|by) {period}|{period} {end}|[{comma}] [at|on|by] {days} {end}|to {purpose}|' +
      '{worth}|[with] [a] <filterField=WinProbability: {amount} (%|percent) [probability|chance]>|[with] [a] (worth|{amountWord}) [of] [{roughly}] {amount}|[{comma}] {amount=money} {dealName}|({dealIntro} [a|an|the|some]|[for] (a|an|the|some)) {dealName}',
    worth:
      '[and] [{itIs}|{likely} [be]] [worth|valued|of|for|at|with|{amountWord}] [of|at] [{roughly}] {amount=money} [to spend]',
    roughly: 'about|around|roughly|approximately|maybe|say|some|somewhere around',
    /** "It should close in May", "they'd like it by May" */
    dealClosing:
      '[and|{comma}] ([that|which|it|they] [{likely}] (closing|close|closes|signing|sign)|due|expected|(close|closing) date [is|:]|(they|he|she) {wanting} it) [on|in|by|at|for|around] ({days}|{period=wholeYear})',
    likely:
      '(should|will|would|might|may|{is}|probably|hopefully|(expected|likely|going|due|supposed|hoping) to) [{likely}]',
    /** Before the name of a deal, which is often what the customer wants to buy. */
    dealIntro:
      '[{comma}|and] (called|named|name [is]|:|about|regarding|it ({is}|will be) [for]|to buy|{theyWant})|{comma}',
    theyWant: "[that|{comma}|and] [they|he|she|who] ['s|are] {wanting}",
    wanting:
      '(want(s)|need(s)|would like) [to (buy|order|get)]|looking for|interested in|after|would like|asked (for|about)|asking (for|about)',
    dealDetails: '{dealDetail} [{dealDetails}]',
    deal: '<type=opportunities: deal|opportunity>|[{leadsValue}] <type=leads: lead>',
    createDeal:
      '{create}|(log|record|enter|register|[i] [have] [just] got) [me] [a|an|another] [new]|(i|we) have [just] [got] (a|an|another) new',
    accountDetail:
      '(called|named|:) {customerName}|[(it|they) {is}] [based|located] (in|from|{comma}) ({town}|{town=newTown})|{addressDetail}|' +
      '(in|{comma}) [the] {accountsValue} [industry|business|sector]|((it|they) ({is}|do|make)|its) [in] [a|an|the] {accountsValue} [industry|business|sector]',
    addressDetail: "{landline}|[with|and] [the|his|her|their] [{addressField} ['s]] ({phoneNumber}|{email})",
    accountDetails: '{accountDetail} [{accountDetails}]',
    contactDetail:
      '(called|named|:|(his|her) name is) {personName}|{comma} {fullPersonName}|[who works|working|works|[and] (he|she) works] (at|for|from|with|to|of) ({parent=company}|{him}|{thisRecord}|{it})|(in|from) {town}|{addressDetail}|{comma} {parent=company}|{parent=wholeCustomer}|<pronoun=there: there|here>|' +
      "[a|an|the] [new] {clearJobTitle}|([job] title [is|:]|role [is|:]|position [is|:]|as|who is|[and] (he|she) 's|{comma}) [a|an|the] [new] {jobTitle}",
    contactDetails: '{contactDetail} [{contactDetails}]',
    newAccount: '<type=accounts: {accountsValue} [account|company]|account|client|company>',
    newContact: '<type=contacts: contact|person> [for me]',
  }),
};

/**
 * Each pattern has to say by itself what it creates, through `type`, `child` or `followup`; those
 * with just "one" leave the type to the last list. Moments inside <past: …> belong to reports on
 * what has happened, so keep this mark in new report patterns. Patterns without a verb like "add"
 * need {timedDetails}, a worth or similar evidence, or they would catch searches. "Block Friday"
 * shows how slots add values without words: {blockedTime} reads "Friday" as {onDay}, then
 * {wholeDay} takes no word but adds a `clock` of 9:00 and an `endTime` of 17:00. For "Friday
 * afternoon", {wholePart} gives the hours instead.
 */
export const createForms: Forms = {
  'Create Sales Records': [
    // Tasks
    '{create} [{priority}] [follow up] {task} [{details}] [{priority}]',
    '{create} [{priority}] [follow up] {task} [{customers}] {intro} {subject}',
    'put (a|another) {task} on {it} (to|:) {subject}',
    '{create} [{priority}] [follow up] {task} ({details}|[on] {partOfDay}) [{priority}] {intro} {text} [{priority}]',
    '{create} {task} for {errand} [{dueDetails}]',
    '{create} {task} for (me|myself) to {subject}',
    '[{create}] [{priority}] {task} [{details}] {errand} [{dueDetails}]',
    '{create} [{priority}] {task} [{details}] {taskName} [{dueDetails}]',
    '<type=tasks: remind me> (about|of) ({it}|{him}) {moment}',
    // The day of the appointment that the conversation is about, or the one before it
    '<type=tasks: remind me> ({thatDay}|{thatPart}) to {datedText}',
    '<type=tasks: remind me> (to {text} {period=nextOfList}|{period=nextOfList} to {datedText})',
    '<type=tasks: (remind|remember) me|reminded> {intro} {subject}',
    '<type=tasks: (put|note|write) down that i (have|need) to> {subject}',
    '<type=tasks: remind me> ({details}|[on] {partOfDay}) {intro} {text}',
    '<type=tasks: remind me> ({onDay}|{day=laterToday}) to {datedText} [{priority}]',
    '<type=tasks: remind me> {details} {taskName}',
    '{moment} <type=tasks: remind me> to {datedText} [{priority}]',
    '{wish} [{dueDetails}] [and|so] {addTask}',
    '{moment} [:] <type=tasks: <text: (call|phone|ring|email|text) {whoever}>> [{reason}]',
    '<type=tasks: <text: (call|phone|ring|email|text) {whoever}>> {day=laterToday} [{reason}]',
    '<type=tasks: remind me> [{details}]',
    '<type=tasks: note to self> [:|to] {subject}',
    '<type=tasks: make (a note|me a note)> to {errand} [{dueDetails}]',
    '[{priority}] [follow up] {task} [{details}] [{priority}] (:|to) {subject}',
    '<type=tasks: [i] (need|have) to> {clearErrand}',
    '<type=tasks: remember|do not forget|do not let me forget> to {subject}',
    '<type=tasks: do not (forget|let me forget)> [about] {taskName} [{dueDetails}]',
    '(add|put) (on|to) (my|the) <type=tasks: [to-do|todo|task] list|tasks> [:] {subject}',
    '(add|put) {taskName} (on|to) (my|the) <type=tasks: [to-do|todo|task] list|tasks> [{moment}]',
    '[{priority} [:]] [to] <type=tasks: <text: (call|call back|ring back|(speak|talk) (to|with)|phone|ring|email|text|chase|get back to|check in with|(send|write) (a|an) (text|message|email|mail) to) ({whoever}|{one}) [back|again]>> ({moment}|[on] {partOfDay}) ([{reason}]|{priority})',
    '<type=tasks: <text: give {whoever} a (call|ring|shout|bell|buzz)>> ({moment}|[on] {partOfDay}) [{reason}]',
    '<type=tasks: <text: (call|phone|ring) [back] {whoever} [back]>> {topicReason} ({moment}|[on] {partOfDay})',

    // Appointments and reports about them
    '{log} [a|an|the|my|another] {report} [{customers}] about {briefMatter} <past: {moment}|{partOfDay}>',
    '{log} [a|an|the|my|another] {report} [<past: {moment}|{partOfDay}>] about {briefMatter} <past: {visitDetails}>',
    '{log} [a|my|our] <type=callReports: <text: lunch|coffee|breakfast|dinner>> {customers} [<past: {moment}>]',
    "{log} ([a|an|the|my|another|this|that]|<past: {days}|{partOfDay}> 's) {report} [<past: {details}|[{customers}] [from] ({moment}|{partOfDay}|{delay=ago}) [{customers}]>] [{remarks}]",
    '[{create}] <type=callReports: [call|{callReportsValue}] report> [for|on|about|from] {parent=customer} [{remarks}]',
    "[the|my|our] <type=callReports: {callReportsValue}|{visitName}> (with|at|to) {whoever} ([<past: {moment}|{partOfDay}>] ({outcome}|'s (done|over|finished) {comma} {commentStatement}|{comma} {pastStatement})|[<past: <begun: {moment}|{partOfDay}>>] {comma} ({itIsDone}|{commentStatement}))",
    '{create} <type=callReports: call report|{callReportsValue} report> [<past: {details}>] [{remarks}]',
    "[{create}] <type=callReports: call report (for|about|on|from) ([my|the|our|a|an]|<past: {days}|{partOfDay}> 's) {callReportsValue}> [<past: {details}|{customers} {partOfDay}>] [{remarks}]",
    '({log} [a|an|the|my] {report}|[{create}] <type=callReports: call report|{callReportsValue} report>) (with|for|at|to|on) {parent=wholeCustomer} {reportAfterName}',
    '[log that] {met} ({him}|{customers}) about {briefMatter} <past: {moment}|{partOfDay}>',
    '[log [that|this]] [:] {met} <past: {visitDetails}> {duration} [{remarks}]',
    '[log [that|this]] [:] {met} <past: {visitDetails}> [[and] {writeReport}]',
    '[log [that|this]] [:] {met} <past: {visitDetails}> [{writeReport}] {remarks} [[and] log (it|that|this)]',
    '{met} {parent=wholeCustomer} {reportAfterName} [and] log (it|that|this)',
    '<past: {moment}|{partOfDay}> {met} ({him}|{customers}) [{remarks}]',
    '{parent=customer} [(from|at|in) {parent=company}] <type=callReports: [just] {pastVisit}> [me|us] [back] [<past: {moment}|{partOfDay}>] [{remarks}]',
    '{he} <type=callReports: [just] {pastVisit}> [back|me|us] [<past: {moment}|{partOfDay}>] [{remarks}]',
    '<type=callReports: (log|record) [it|that|this]> (: {comment}|{comma} {reportText})',
    '<type=callReports: (log|record) it> ({commentStatement}|<text: {allGood}>|{result})',
    '<type=callReports: (log|record)> (the|my|our) {record=appointmentTopic} [<past: {moment}|{partOfDay}>] [{remarks}]',
    '{log} [a|an|the|my] {report} {customers} [<past: {moment}|{partOfDay}>] {duration} [{remarks}]',
    '{log} [a|an|the|my] {length} {report} {customers} [<past: {dayAndTime}>] [{remarks}]',
    "[{he} ['s|are]|i|it [just]] <type=callReports: <text: {missedCall} [[{comma}|and|so|but] [i] (left a voicemail|left a message)]>> [[so|and] [please] (log|save|record|note) (it|that|this)]",
    '[log that|log this] [i] <type=callReports: <text: {missedCall}>> (for|with|from) {parent=customer}',
    '<type=callReports: <text: ({he}|{parent=customer}) {unavailable} [{comma} {commentStatement}]>>',
    'log (that|this) {he} <type=callReports: <text: {missedCall}>>',
    '{parent=customer} <type=callReports: <text: {missedCall}>>',
    '[i] <type=callReports: <text: {unreached}>> {whoever} [<past: {moment}|{partOfDay}>]',
    '[i] [have] [just] <type=callReports: <text: {left}> ({him}|{parent=customer}) <text: a (voicemail|message)>>',
    '<type=callReports: [i] [have] [just] (called|phoned|rang|tried [to (call|ring|phone|reach)|calling|ringing|phoning])> {parent=customer} [{moment}|{partOfDay}|again|twice|{count} times] [but|and] [{he}] <text: {missedCall}>',
    '<type=callReports: log (it|that|this)> [as] <text: {missedCall}>',
    '<type=callReports: log> {position=visitOfList}',
    '<type=callReports: log> {it}|<type=callReports: log (it|that|this|{one})> [as (a|an) [quick|short|long] {callReportsValue} [report] [{remarks}]]',
    '({log}|create|add|do) [a|the|my] <type=callReports: [call|visit|meeting] report> (for|on|about) ({it}|{one})',
    '{create} <followup=Followup: follow up> [{type}] [(to|for|on|with) {object}]',
    '{create} {gathering} [{details}]',
    'put [a|an|another] {gathering} [{customers}] in [my (calendar|diary|agenda)] {details}',
    '[{create}] {length} ({gathering}|<type=appointments: with|at> {parent=customer}) [{customers}] {dayAndTime} [{customers}]',
    '{create} {gathering} [{customers}] [on|for] {partOfDay=halfDay} [{customers}] [{aim}]',
    '{gathering} ({customers}|{parent=customer}) [on|for] {partOfDay=halfDay}',
    '{create} {gathering} [{moment}] {aim} [{details}]',
    '{create} {gathering} {details} {aim} [{moment} [{customers}]|{comma} <located: location {town=anyPlace}>]',
    "[(i|we) have [got]|there 's] [a|an] {gathering} ({customers}|{parent=customer}) {dayAndTime} [{customers}] [about {text}]",
    '[a|an] {gathering} ({dayAndTime} {customers}|{customers} {dayAndTime}) [{aim}]',
    '{dayAndTime} [a] {gathering} {customers} [{aim}]',
    // "Meetings with Helen at 5" aren't new.
    '<type=appointments: [quick|short|phone] {appointmentsValue}> {customers} {atTime} [about {text}]',
    '<type=appointments: (block|reserve|book) [out|off]> {blockedTime} for {taskName}',
    '<type=appointments: (block|reserve) [out|off]> {blockedTime}',
    '<type=appointments: keep|leave> {blockedTime} free',
    // After "am I free on the 12th at 10"
    '<type=appointments: (book|schedule) [(it|that)] [in] [for|at] (then|that time|that slot)|put (it|that) in (for|at) (then|that time)>',
    '<type=appointments: (book|pencil|put)> ({whoever} [in|down]|in {whoever}) [for|at] (then|that time|that slot)',
    '<type=appointments: book|pencil> ({whoever} in|in {whoever})',
    '{wantsToMeet} ({dayAndTime} [{inCalendar}|{reason}]|{onDay} {bookIt} {atTime}|{bookIt} {dayAndTime})',
    '({parent=customer}|<pronoun=him: he|she|they>) (want(s)|would like|need(s)|asked for) [a|an|another] {gathering} ({dayAndTime}|{onDay}) [{inCalendar}]',
    '({parent=customer}|<pronoun=him: he|she|they>) (want(s)|would like|need(s)|asked|expects) (me|us) <type=tasks: to> {errand} [{dueDetails}]',
    // After "is Monday free"
    '<type=appointments: (block|reserve) (it|that)|(block|reserve|book) the day> {wholeDay} for {taskName}',
    '<type=appointments: (block|reserve|book) [out|off]> {duration=newLength} {onDay} for {taskName}',
    '{create} {duration=newLength} <type=appointments: with|at> {parent=customer} [on|for] {partOfDay=halfDay} [{aim}]',
    '{create} <type=appointments: appointment> [(for|at|with) (the|my)] {taskName} {dayAndTime}',
    '{create} <type=appointments: <text: (meeting|{appointmentsValue}|lunch|coffee) with ({colleague}|(the|my|our) (office|{eventName}))>> {moment} [{reason}]',
    '{create} {meal} [{details}] [{reason}]',
    '[{create}|i have|we have] [a] {meal} ({customers} {onDay}|{onDay} [{customers}]) [{reason}]',
    "[(i|we) have [got]|there 's] [a] {meal} {customers} {moment} [{customers}] [{reason}]",
    '<type=appointments: book|put|schedule|pencil|(book|pencil) in> [me in] [with] ({whoever} [{companions}]|{companion=person} and {him}) [in|down] [for] [(in|on) my (calendar|diary|agenda)] ({dayAndTime}|{atTime} {sameDay}|{sameDay} {atTime}) [to {purpose}]',
    '(add|put) (to|in|on) <type=appointments: my (calendar|diary|agenda)> [:] {taskName} {dayAndTime}',
    '<type=appointments: (add|put) (it|this|that)> (to|in|on) my (calendar|diary|agenda) [for] {dayAndTime}',
    '(add|put) {taskName} (to|in|on) <type=appointments: my (calendar|diary|agenda)> [for] {dayAndTime}',
    '<type=appointments: book> {dayAndTime} with {whoever}',
    '(put|book|pencil) {whoever} [down|in] (for [a|an] {gathering} {dayAndTime}|{dayAndTime} for [a|an] {gathering})',
    '<type=appointments: (book|arrange|schedule|set up|organize) <pronoun=one: one>|set <pronoun=one: one> up|put <pronoun=one: one> in> {details}',
    'invite {whoever} [{companions}] (to|for) [a|an] ({gathering}|{meal}) {details}',
    '<type=appointments: meet|{siteVisit}> {whoever}',
    '[i am] (meet|meeting) {whoever} for [a] <type=appointments: <text: coffee|lunch|breakfast>> {moment}',
    '{dayAndTime} [{comma}] [i] <type=appointments: meet|see|{siteVisit}|am (meeting|seeing|visiting|with|at)> {whoever} [{aim}]',
    '<type=appointments: meet [up] [with]|catch up with|{siteVisit}|see|(call|pop|drop|stop|swing) (into|in to|in on|over to|by|by at)|[i am|we are] (meeting|visiting|seeing|going to|off to)|(i|we) (am|are|will be) (at|with)> {whoever} [{companions}] {moment} [{customers}] [about {text}|to {purpose}]',

    '{create} [my|own] {gathering} [:] {allDetails}',
    '[a|an|another|first|{create}] ({gathering}|{meal}) {timedDetails}',
    "[(put|note|write) down [that]] ([(i|we) have] got|(i|we) have [got]|i am having|there 's) [a|an|another|the] ({gathering}|{meal}|<type=appointments: <text: {ownEvent}>>) {timedDetails}",

    // Notes
    "{newNote} (for|to|on|about|with|in) ({object} ['s (file|record)]|{thisRecord}|{him}|{his} (file|record)) [{remarks}]",
    '{newNote} <pronoun=there: there|here> [{remarks}]',
    '{newNote} ([for|to|on|about|with] {record=wholeName}|(for|to|on|about|with) ({it}|{him})) {commentAfterName}',
    '{newNote} {record} : {comment}',
    '{newNote} [{spoken}]',
    '{newNote} {noteText}',
    '[and|also] <child=Note: add> [also] that {commentStatement}',
    '[meeting|call|visit] <child=Note: notes> (for|on|about|from) {object} : {comment}',
    '(add|write) to the <child=Note: notes> (of|for|on) {object} : {comment}',
    '<child=Note: remember|put down|(note|write|jot) down> that {comment}',
    '<child=Note: (write|note|jot) [this|it|that] down> [(for|on|about) {object}] (that|:) {comment}',

    // Sales and customers
    '{createDeal} [{amount=money}] {deal} [:] [{parent=customer}] [{dealDetails}]',
    '{createDeal} {deal} [for|with|:|{comma}] ({parent=clearCustomer}|{him}) {dealName} [{dealDetails}]',
    '{createDeal} {deal} {dealName} [{dealDetails}]',
    // Without "new", only the amount says that it isn't a search.
    '{deal} [for|with|{comma}] {parent=clearCustomer} [{dealIntro} [a|an|the|some]] {dealName} {worth} [{dealDetails}]',
    '{deal} {dealName} (for|with|at) {parent=customer} {worth} [{dealDetails}]',
    '[{leadsValue}] <type=leads: lead> : {leadName} [{dealDetails}]',
    "{parent=customer} ['s|are] {wanting} [a|an|the|some] {dealName} [{dealDetails}] ({comma}|and|so) [please|can you] ({createDeal} {deal} [for (it|that|this|them)]|add (it|that|this) as [a|an] [new] {deal}) [{dealDetails}]",
    "{parent=customer} ['s|are] <type=opportunities: {wanting}> [a|an|the|some|another] {dealName} {worth} [{dealDetails}]",
    '{createDeal} [{leadsValue}] <type=leads: lead> [{dealDetails}] ([called|named|:|about] {leadName}|(for|from|with|at) {newCustomer}) [{dealDetails}]',
    // The type is that of the last list.
    '[{create}|and|also|[and] another] <pronoun=one: one> [{details}] : {taskName} [{dueDetails}]',
    // Also after a report on the last visit
    '(book|schedule|arrange|plan|squeeze in|fit in) [me] [another|the] [next] <type=appointments: <pronoun=one: one>> [{details}]',
    '{create} <pronoun=one: one> [{details}] [to {action}]',
    '(and|also|then) [another] <pronoun=one: one> {customers} [{moment}]|<pronoun=one: one> {customers} {moment}',
    '[and] [another] <pronoun=one: one> [{details}] to {action}',
    '{create} <pronoun=one: one> {dealDetails}',
    '{create} <pronoun=one: one> : {comment}',
    '{createDeal} {newAccount} [[for|{comma}] {customerName}] [{accountDetails}]',
    '{create} {newContact} [{personName}] [{contactDetails}]',
    '(the|my|our) [main] <type=contacts: contact> [person] <pronoun=there: there|here> is {fullPersonName} [{contactDetails}]',
    '(the|my|our|their) [main] <type=contacts: contact> [person] is {newPerson} [{contactDetails}]',
    '(the|their) <type=contacts: {clearJobTitle} (<pronoun=there: there|here>|(at|in) {parent=company})|{plainTitle}> is {newPerson} [{contactDetails}]',
    // "New buyer at Ballymore, Orla Byrne"
    '{create} {clearJobTitle} <type=contacts: at|for|in|with> {parent=company} [called|{comma}] {fullPersonName} [{contactDetails}]',
    '{newHolder} is the new {clearJobTitle} <type=contacts: at|in|for|with> {parent=company} [{contactDetails}]',
    '{create} {newContact} ((for|at|to|from|in) {parent=company}|<pronoun=there: there|here>) {fullPersonName} [{contactDetails}]',
    '{create} {newContact} (for|at) {parent=wholeCustomer} {personName} [{contactDetails}]',
    'add {customerName} [{accountDetails}] as a [new] ({newAccount}|{deal}) [{accountDetails}]',
    '(add|save|create) {personName} [{contactDetails}] as [a] [new] {newContact} [{contactDetails}]',
    '<type=contacts: add> {fullPersonName} (<pronoun=there: there|here> [{contactDetails}]|(to|at|from|of) {parent=company} [{contactDetails}]|{comma} [a|an|the|their] {jobTitle} {contactDetails})',

    // Follow-ups
    '<followup=Followup: follow up> [(on|to) [my|the|our] [<next=last: last|latest>] {appointment} [with {parent=customer}]]',
    '<followup=Followup: follow up> (with|on) {whoever}',
    '<followup=Followup: follow up> (on|to) ({it}|{one}|{namedAppointment})',
  ],
  'Attach File': ['(attach|upload|add) [a|the|this] <child=Attachment: file|document|photo|picture> [to {object}]'],
  'Scan Card': ['scan [a|the|this] [business] card'],
};

/** Errands with a day are tasks, unless they have another meaning. */
export const errandForms: Forms = {
  'Get Sales Records': [
    "(<ask: find|search for|look up|who 's|(do|have) (i|we) (have|got|know) [(a|the) (number|email|contact) for]>) {record=unknownPerson}",
  ],
  'Create Sales Records': [
    '<type=tasks: {booking}> [{dueDetails}]',
    '{moment} [:] <type=tasks: {clearErrand}|{otherCall}>',
    '{moment} <type=tasks: i (have|need) to|i must|i should> {datedText}',
    '<type=tasks: make sure [that] i> {subject}',
    '[i] [have] <type=tasks: told|promised> [{parent=customer}] ([that] i (would|will)|to) {text} {dueDetails}',
    '[i] [have] <type=tasks: {promise}> {dueDetails}',
    '[{create}] [{priority}] {task} {onDay} {comma} {datedText}',
    '[{priority} [:]] [to] <type=tasks: {clearErrand}|{otherCall}> ({dueDetails}|{moment} ({reason}|{place}))',
    '[a|an] <type=appointments: {appointmentsValue}> ({onDay} {customers}|{customers} {onDay}) {aim}',
    '<type=tasks: [i] (need|have) to> ({text} {dueDetails}|{textWithOwnDay})',
    '<type=tasks: <text: <pronoun=him: (call|phone|ring) back>>> {dueDetails}',
    '[{priority}] {task} [:] {taskName} {dueDetails}',
    // People who aren't in the CRM stay in the subject.
    '[{create}|i have|we have] [a] <type=appointments: <text: [phone] ({appointmentsValue}|appointment|meeting) with ({stranger} [(from|at|of) {eventName}]|(the|my|our) {eventName})>> ({dayAndTime} [{customers}]|{customers} {dayAndTime}) [{reason}]',
    '{create} [a] <type=appointments: <text: [phone] {appointmentsValue} with {stranger}>> [{customers}] [{moment}]',
    '{log} [a|my|the] <type=callReports: <text: [phone] {callReportsValue} with {stranger}>> [{customers}] [<past: {moment}|{partOfDay}>]',
    '{log} [a|my|the] <type=callReports: <text: [phone] {callReportsValue} with {stranger} ({comma}|:) {unread}>>',
    '[to] <type=tasks: <text: (call|ring|phone|email|text) [back] {stranger} [back]>> ({moment}|[on] {partOfDay}) [{reason}]',
    // "Dentist on Monday at 3"
    '[a|an|({create}|put|add) [a|an|the|my]] <type=appointments: <text: {ownEvent}>> [in|down] [for] {timedDetails}',
    // A day off has no time.
    '[{create}|put|add|i have|i am taking] [a|an|the|my] <type=appointments: <text: day off|holiday(s)|[annual|sick] leave>> [in] {wholeDay} ({onDay}|[on|for] {period=dayRange}) [{inCalendar}]',
    '[i|we] (am|are|will be) <type=appointments: (on|at) [a|the|my] <text: holiday(s)|vacation|leave|{ownEvent}>|<text: off|away>> {wholeDay} ({onDay}|[on|for] {period=dayRange}) [{inCalendar}]',
    '[i|we] (am|are|will be) <type=appointments: at [a|an|the|my] <text: {ownEvent}>> {timedDetails}',
    '<type=appointments: take|i am taking> {wholeDay} ({onDay}|[on|for] {period=dayRange}) <text: off>',
    '[{create}|put|add|i have|we have] [a|an|the|my] <type=appointments: <text: {ownEvent}>> [in] {wholeDay} {period=dayRange}',
    '{dayAndTime} {parent=customer} {gathering}',
    '{dayAndTime} <type=appointments: <text: {ownEvent}>>',
    // The day can be that of the last question.
    '({create}|put|add) [an hour for|time for] <type=appointments: <text: {eventName}>> [in] {atTime}',
    '({create}|put [in]|add) {length} for <type=appointments: <text: {eventName}>> {dayAndTime}',
  ],
};
