/*
 * Turns a table of record lists into phrases and combines them with phrases for dates, amounts,
 * places and owners into sentences that ask for records, count them or narrow them down. For each
 * list, toPhrases makes a main phrase and one for the conditions on either side of the noun, and
 * listPhrases collects them by name. The form tables refer to these names in braces and attach the
 * sentences to intents, while markers such as type=tasks record what the matched words mean. The
 * strings are put together while the module loads, so constants have to stand above the tables
 * that use them.
 */
import { phraseSlots } from '../notation.ts';
import { types } from '../values/vocabulary.ts';
import type { Forms } from './form.ts';

/** Conditions that only the records of a type can have, before and after the type. */
interface ListWords {
  /**
   * Key into the vocabulary, which supplies the nouns when the list has none of its own; keyof
   * makes a type without an entry there a compile error. It also becomes the marker around the
   * nouns, while the phrases are named after the list. So deals and closedDeals both mark their
   * nouns as type=opportunities, but the second yields closedDeals, closedDealsBefore and
   * closedDealsAfter. Lists can thus share a type and differ in the conditions that they accept,
   * as the three for leads do. Markers inside the nouns add to this one: appointments also mark
   * {visits} as type=callReports.
   */
  readonly type: keyof typeof types;
  /** Position in time, which also needs to be before the type: in "visits last week", "last" belongs to the week. */
  readonly order?: string;
  /** Words for the records, if there are more than for the type. */
  readonly nouns?: string;
  /**
   * Alternatives separated by bars, without parentheses around the whole, because toPhrases and
   * allConditions splice the text into longer alternations. A part with bars of its own therefore
   * needs its own brackets. The words are accepted behind the noun as well, since toPhrases adds
   * them to the conditions there: for tasks followed by "still open", {being} takes "still" and
   * the open marker takes "open". If the field is left out, as for contacts, the phrase in front
   * of the noun still has the choices that all lists share: a record with or without 's, a county
   * or a town.
   */
  readonly before?: string;
  /**
   * Alternatives in the same notation, but toPhrases doesn't offer them in front of the noun.
   * Other phrases reuse the result by name, such as {appointmentsAfter} in namedAppointment and
   * {tasksAfter} in the agenda questions, so a change here also reaches sentences outside {list}.
   * Optional words decide how much has to be said: tasks have "[due] {dateFilter}", so a bare date
   * is enough, while completedTasks have "due {dateFilter}" and need the word. Where a text is
   * joined from several literals, a bar has to remain at each seam, or the choices on both sides
   * would run together into one.
   */
  readonly after?: string;
}

/**
 * Shared by deals, leads and tasks, so that the same words set the same marker for each of them.
 * The bar is inside the angle brackets, which keeps this a single alternative when it is spliced
 * in front of others. Lists add wordings of their own under the same marker: "active" in front of
 * deals and "in my pipeline" behind them both set open, and so do "unfinished" and "not done" for
 * tasks.
 */
const open = '<open: open|active>';
/**
 * Sets next=last, the counterpart of the plain next marker, and takes a count after it if there is
 * one, so "last" works alone and also with a number of records. It is the whole order of
 * callReports, the final choice in the order of appointments, and part of namedAppointment. The
 * optional count stands outside the marker, so this is a sequence of two parts: whoever splices it
 * in has to separate it from its neighbors with a bar or parentheses. Because "past" and
 * "previous" are included, they select by position here and don't set the past marker that goes
 * with dates.
 */
const latest = '<next=last: last|latest|most recent|previous|past> [{recordCount}]';

/**
 * Each key becomes the name of a phrase, and with Before and After added, the names of two more.
 * An entry added here is picked up without further changes: listPhrases joins the keys in this
 * order into {list}, which the counting, fetching and context questions use, and allConditions
 * adds its conditions to those for the last list. The key must differ from the other names in
 * listPhrases, such as visits or calendar, because those are written after the generated ones and
 * would replace them. The order of the keys is also the order of the alternatives, so put a new
 * entry where it should be tried.
 */
const lists: Readonly<Record<string, ListWords>> = {
  deals: {
    type: 'opportunities',
    before: `${open}|<overdue: overdue|late>|<critical: critical>|{daysOf}|{stages}`,
    after:
      '<overdue: past (their|the) (close|closing) date|[that|which] should have [been] closed [by now|already]|that are late>|<open: in (my|the|our) pipeline>|' +
      '(in|at) [the] [stage] {stages} [stage|phase]|' +
      '[closing|close|closes|ending|[(i|we) {is}] (due|expected|going) to close|due|(should|will|need to|have to|must) close|with [a|the] (close|closing) date] {dateFilter}|[worth|of|for] {amountFilter}|worth {amount}|{numberFilter}',
  },
  closedDeals: {
    type: 'opportunities',
    before:
      '<won: won>|<lost: lost>|(i|we) [have] (<won: won|closed>|<lost: lost>)|did (i|we) (<won: win|close>|<lost: lose>)|{daysOf}',
    after: '<past: {dateFilter}>|[worth] {amountFilter}',
  },
  leads: {
    type: 'leads',
    before: `${open}|{leadKinds}|{knownSource}`,
    after:
      '[worth|of] {amountFilter}|{numberFilter}|{withStatus}|{fromSource}|{cameIn}|<unqualified: [have|has] not [been] qualified [yet]|i [still] (have|need) to qualify>',
  },
  // "New lead" creates one.
  newLeads: {
    type: 'leads',
    nouns: 'leads',
    before: '<unqualified=new: new>|{leadsValue}',
    after: '[worth|of] {amountFilter}|{numberFilter}|{cameIn}',
  },
  // "New leads this week" were created then, whatever their status.
  recentLeads: {
    type: 'leads',
    nouns: 'leads',
    before: 'new|{leadsValue}|{daysOf}',
    after: '[worth|of] {amountFilter}|{numberFilter}|{cameIn}',
  },
  tasks: {
    type: 'tasks',
    order: '<next: next>',
    before: `${open}|<overdue: overdue|late>|{urgent}|<open: not (done|finished|completed)|unfinished|outstanding>|{tasksValue} priority|{daysOf}`,
    after:
      '<operator=by: (due|for) {day} and overdue|overdue and (due|for) {day}>|[due] {dateFilter}|{withStatus}|{tasksValue} [yet]|<open: left [over]|outstanding>',
  },
  // The server doesn't know when a task was completed, only when it was due.
  completedTasks: {
    type: 'tasks',
    before: '<completed: completed|finished|done>|{urgent}|{tasksValue} priority',
    after: 'due {dateFilter}|{withStatus}',
  },
  appointments: {
    type: 'appointments',
    order: `<next: next|first> [{recordCount}]|<next=current: current>|${latest}`,
    nouns: `[{period=startTime}] (<type=callReports: {visits}>|{visits}|${types.appointments})`,
    before:
      '{daysOf}|{county}|{town}|<visit: customer|client>|<ahead: upcoming|future>|<completed: completed|finished>|<canceled: canceled|cancelled>',
    after:
      '<visit: with (customers|clients)>|[starting] {period=openHours}|<near: [starting|scheduled|planned|happening|taking place|<ahead: coming up>] {dateFilter}>|planned|scheduled|coming up|' +
      '<past: (did (i|we) (do|have|make|log)|have (i|we) (done|had|made|logged)) {dateFilter}>',
  },
  callReports: {
    type: 'callReports',
    order: latest,
    before: '{daysOf}',
    after:
      '(on|about) {parent=customer}|<past: [did (i|we) (write|log|make|file|do)|have (i|we) (written|logged|made|filed|done)|[that] (i|we) (wrote|logged|made|filed|did)] {dateFilter}>',
  },
  accounts: {
    type: 'accounts',
    nouns: `{accountKinds}|${types.accounts}|{record=kindsOfCompany}`,
    before: '{accountsValue}|{tier}|{county}|{town}',
    after:
      'in [the] {accountsValue} [industry|business|sector]|{accountsByValue}|{numberFilter}|{withDeals}|' +
      '([that] [(i|we)] [have] not|have not (i|we)|have (i|we) not) {contacted}',
  },
  contacts: {
    type: 'contacts',
    nouns: `${types.contacts}|{contactsValue}|{contactsByValue}`,
    after: '{contactsByValue}|(a|the) {contactsValue}',
  },
};

/** Returns the phrases for a list such as "my open deals with Gerard over 50k". */
const toPhrases = ([name, { type, order, nouns = types[type], before, after }]: readonly [string, ListWords]) => {
  // What can follow the noun: first the choices that all lists share, then those of the list, and
  // finally the words that can also stand in front. The filter drops a missing side, since join
  // would turn undefined into an empty text and leave an empty alternative behind the last bar.
  // For contacts, which have no words in front, the result is {owner}, {inPlace}, {area} with
  // {end}, {contactsByValue} and the article with {contactsValue}. The order field is left out on
  // purpose of this text, so "next" or "last" behind the noun isn't taken as a condition.
  const conditions = ['{owner}', '{inPlace}', '{area} {end}', after, before].filter(Boolean).join('|');
  return {
    [name]: `[{every}] [other|more] [{${name}Before}] <type=${type}: ${nouns}> [{tail}] [{${name}After} [{tail} [{${name}After}]]]`,
    [`${name}Before`]: `(${order ? `${order}|` : ''}${before ? `${before}|` : ''}{parent=record} 's|{record}|{county}|{town}) [{${name}Before}]`,
    [`${name}After`]: `[and|but] [{being}] (${conditions}) [{${name}After}]`,
  };
};

/**
 * Joins the words of the lists for one side into a single alternation. It returns no parentheses,
 * so a caller that adds something before or after has to supply them, as qualities and conditions
 * do. A list without words on that side gives an empty array, which flatMap removes; an empty text
 * would add an empty alternative. Choices that several lists have, such as {daysOf}, are repeated
 * in the result. Through this, a condition written for one type is also understood about the last
 * list when the sentence doesn't name a type, so its wording has to make sense without the noun.
 */
const allConditions = (side: 'before' | 'after') =>
  Object.entries(lists)
    // "Anything new since yesterday" isn't only about leads.
    .flatMap(([name, words]) => (name === 'recentLeads' ? [] : (words[side] ?? [])))
    .join('|');

/**
 * Names in braces can belong to other modules: {county} and {amount} aren't defined here, and
 * index.ts brings the tables together. A slot such as {endAmount=amount} matches the amount phrase
 * but keeps the value under another name, so one sentence can hold two: "between 10 and 20" gives
 * amount 10 and endAmount 20. The wording chooses the operator: "at least 10" is gte, "over 10" is
 * over, and "up to" is lte for an amount but by for a day. In contacted, "since Monday" sets by,
 * whereas "recently" sets before, and both set past.
 */
export const listPhrases = phraseSlots({
  farewell:
    "(thanks|thank you) [very much|so much|a lot|a million]|cheers|bye|goodbye|that 's (all|it|everything) [for (now|today)]|[have] a (nice|good) (day|evening|weekend)",
  ...Object.assign({}, ...Object.entries(lists).map(toPhrases)),
  list: Object.keys(lists)
    .map((name) => `{${name}}`)
    .join('|'),
  visits: '<visit: visit(s)>|meeting(s)|[phone] {appointmentsByValue}|{record=appointmentNames}',
  /** "My last site visit" */
  namedAppointment:
    `(my|the) <next: first> <type=appointments: {kindOfVisit}> {onDays}|([my|the|our|{parent=customer} 's] (<next: next>|${latest})|{searchDays} 's) ` +
    '<type=appointments: <type=callReports: {kindOfVisit}>|{kindOfVisit}> [{appointmentsAfter}]',
  /** "When was the team call?" But "the meeting" alone is the one that the conversation is about. */
  pastAppointment:
    '[the|my|our] (<type=appointments: {record=appointmentName}>|<type=appointments: meeting|{appointmentsValue}> (with|at|to) {whoever})',
  kindOfVisit: '[phone] {appointmentsValue}|{record=appointmentName}',
  /** "A customer" is one of this type, and not any account. */
  anyList:
    '(a|an|another|any) <type=accounts: {accountsValue}|{record=kindOfCompany}> [{tail}] [{accountsAfter}]|[a|an|some] {list}',
  /** "Their office", "Kerrigan's plant" */
  placeOf:
    "({his} [company 's]|{object} ['s]) {premises}|the {premises} [(of|for) ({object}|{him})|<pronoun=there: there|here>]",
  premises:
    '([head|main] office(s)|headquarters|premises|plant|factory|shop|store|warehouse|depot|building|place|yard)',
  calendar: 'agenda|calendar|schedule|diary|plan',
  every: '(<all: all|every>|any [other]) [of] [{mine}|our|the]|{mine}|our|the|some',
  tail: '(do|have) (<mine: i>|we) [<rest: still>] [have|got] [<rest: left>]|(are|is) there [in total|altogether|overall]|(do|have) (<mine: i>|we) [have|got] (in total|altogether|overall)|<rest: [still] left>|(<mine: i>|we) (have|made) [got]|((do|have) (<mine: i>|we) [still] have|<mine: i> (must|have to)) [to] do|<mine: i (own|look after|manage)>',
  being: '(that|which|who) ({is}|works|work) [still]|work|belong|belongs|{is} [still|left]|that|which|still',
  // "Visits to Mallow" take place in this town, but "Mallow Creamery" is a customer.
  owner:
    '(at|for|of|from|to) {area}|(with|at|for|of|from|to) {parent=record}|for the {parent=record} [deal|opportunity|lead]|(with|at|for|from|to) the {parent=company}|in {parent=wholeCustomer}|(with|for|of) {him}|(with|at|for|of|on) ({thisRecord}|{it})|{overThere}|(called|named|about|for|with name) {record}|about [the] {record=topic}|<mine: (owned by|assigned to) me>',

  /** Conditions for the last list. */
  qualities: `(${allConditions('before')}) [{qualities}]`,
  /** Says the type, too, since only deals close. */
  closingOn: '<type=opportunities: closing|close|closes> {dateFilter}',
  conditions: `[{being}] ({closingOn}|{owner}|{inPlace}|<mine: mine>|${allConditions('before')}|${allConditions('after')}) [{conditions}]`,

  area: '[county|co] {county}|{town}',
  inPlace:
    '(in|from|based in|located in|near|around|close to) ({town} (and|or) [in] {otherTown=town}|{county} (and|or) [in] {otherCounty=county}|{area})',
  // Records have one of these values.
  stages: '{opportunitiesValue} [(and|or) [in|at] {otherValue=opportunitiesValue}]',
  leadKinds: '{leadsValue} [(and|or) {otherValue=leadsValue}]',
  accountKinds: '{accountsByValue} [(and|or) {otherValue=accountsByValue}]',
  fromSource: '[came] (from|via|through) [a|an|the] {leadSource}',
  cameIn: '<past: [created|added|[that] came in|[that] (i|we) (got|received|created|added|entered)] {dateFilter}>',
  lastTime: 'last time|(at|in|on|during|of) (the|our|my) last (meeting|visit|call)',
  lastVisited: '(with|at|in|to|of) ({area}|{whoever})',
  amITo: '(do i [still] (have|need)|am i [still] supposed) to|(should|must) i',
  amISeeing: 'am i (meeting|seeing|visiting)|(do|will) i (meet|see|visit)',
  doWeKnow: 'have (i|we) [got]|(do|should|can) (i|we) (deal with|know|have|ask for|talk to|speak to|call|ring|contact)',
  /** Before these days, the user did contact the customer. */
  contacted:
    '[been] (<operator=by: {inTouch} <past: since {searchDays}>>|<operator=before: {inTouch} <past: (in|for) {day=lately}|{day=recently}|{period=thisUnit}>>)',
  inTouch: '(contacted|called|spoken to|talked to|in touch with|seen|met|visited|heard from) [{inPlace}]',
  searchDays: '{period=dayRange}|{days}|{period=nextOfList}|{period=soon}|{period=wholeYear}|{partOfDay}',
  onDays:
    '[on|in|for|during|over] [{former=days} {oops} [on]] ({days}|{period=dayRange}|{period=nextOfList}|the ({days}|{period=dayRange}))',
  agendaTime:
    '{dateFilter}|{partOfDay=partOfThatDay}|{period=besideThat}|{period=then}|{period=timeOfDay}|{period=openHours}|{period=fromHours}',
  daysOf: "{searchDays} ['s]|{day=weekdays}",
  dateFilter:
    '{period=partOfPeriod}|[on] {period=dayOfList}|[on|in|at|for|of|during|from|over] {searchDays}|{dateLimit}',
  dateLimit:
    '<operator=by: by|until|till|up to|before> {day=wholeEnd}|<operator=by: by|until|till|up to> {days}|<operator=before: before> {searchDays}|<operator=after: after> {searchDays}|' +
    '<past: <operator=since: since> {searchDays}>',
  /** Without a field, amounts are those of a deal. */
  numberFilter:
    '[with] [a|an|the] {filterField=numberField} [of] {amountFilter} [%|percent]|with {amountFilter} <filterField=Employees: employees>|(with|[that|who|which] have) {amountFilter} <filterField=OpenDeals: [open] (deals|opportunities)>|with <filterField=WinProbability: {amountFilter} [%|percent] (probability|chance)>',
  withDeals:
    '<filterField=OpenDeals: <operator=gte: with|[that|who|which] have> {amount=openDeal}|<operator=under: without|(with|[that|who|which] have) no> {amount=openDeal}>',
  withStatus:
    'with [the] (status|rank) {leadsValue}|(with|have|has) [a] {tasksValue} priority|with priority {tasksValue}',
  moreThan: '<operator=over: over|above|(more|greater|bigger|higher|larger) than>',
  lessThan: '<operator=under: under|below|(less|smaller|lower) than>',
  amountFilter:
    '({moreThan}|{lessThan}) {amount}|{moreThan} {amount} (and|but) {lessThan} {endAmount=amount}|' +
    '<operator=gte: at least> {amount}|<operator=lte: at most|up to> {amount}|' +
    '(between|from) ({amount}|{amount=rangeStart}) (and|to|-) {endAmount=amount}',
});

/**
 * The first match counts, so a broad phrase hides narrower ones that come later, here or in the
 * tables that follow in index.ts. This table comes before agendaForms and recordForms, which use
 * Get Sales Records again, so a sentence that names a list is tried here before the looser
 * questions there. Nested markers apply together: "how often did we visit" with a town sets past
 * and visit, and covers both appointments and callReports. Thanks accepts up to three farewells in
 * a row, as in "thanks", "that 's all" and "bye". The ask marker stays around the question words,
 * apart from the conditions.
 */
export const listForms: Forms = {
  Help: [
    'help [me]',
    'what can (you do|i say|i ask|i do)',
    'how does this work',
    'how (do|can) i (log|add|create|save|make|change|edit|move|delete|cancel) {message}',
    '(hello|hi|hey) [there]|good (morning|afternoon|evening)',
  ],
  Thanks: ['{farewell} [{farewell} [{farewell}]]'],
  'Last Outcome': [
    '(did|has|was) (it|that|you) [get|been] (go through|gone through|save|saved|work|worked|cancel|canceled|cancelled|move|moved|change|changed) [it|that]|is (it|that) saved',
    'what did (i|you) just (save|do|create|add|change)',
    '(did|have) you (save|saved|add|added|log|logged) (the|my) [new] ({type}|{child})',
  ],
  'Smart List': ['[{ask}] [my|the|a] smart list(s)'],
  'Sales Briefing': ['start my day', '[{ask}] [my|the|a] [sales|daily] briefing', 'brief me'],
  'Count Sales Records': [
    '<ask: [tell me] how (many|much)|count|[what is] [the] number of> {list}',
    '<ask: how many> {list} (do|does|have|has) ({he}|{parent=customer}) [have|got]',
    '<ask: how many> [of (them|these|those)] [are there|are they|is that|in total|<rest: [are] left>]',
    '<ask: how (often|many times)> <past: <type=appointments: <type=callReports: <visit: did (i|we) (see|meet|visit)|have (i|we) (seen|met|visited)>>> ({area}|{whoever}) [{dateFilter}]>',
    "<ask: what|which> <rest: ('s|are) left>",
    // Says how many there are. The list has a button for all of them.
    '{ask} all|[{ask}] all of (them|these|those)',
    '[{ask}|go] [back to] (the|that) [last] list [again]',
    '(<ask: who>|what) are they|which ones [are (they|those)]',
  ],
  'Get Sales Records': [
    // Calls can also be tasks.
    '<ask: what|which> <type=appointments: <type=tasks: {callNoun}>> (do i have|have i [got]) [to make] [{onDays}]',
    "[{ask}|<ask: how 's|what 's in|what 's|how much 's in>] [my|our|the] [sales] <type=pipeline: pipeline> [looking|doing]",
    "[{ask}|<ask: what 's in>] [my|our|the] <type=opportunities: pipeline> ((for|at|with) {parent=customer}|{dateFilter})",
    // "Show me the account" is about the one of the conversation.
    '{ask} <pronoun=it: the> {oneOfType}',
    '<ask: what|which> {oneOfType} is <pronoun=it: it|that|this> (about|for|on|with)',
    '[[the|a] list of] {list}',
    '{ask} {anyList}',
    // "What's my last visit this week" can be about one that is still ahead.
    "<present: <ask: what 's>> {anyList}",
    "<ask: what|which|which of|what 's on|what was|what are|where are|who are|are there|is there> {anyList}",
    '<ask: do|have> (<mine: i>|we) [<rest: still>] [have|got] {anyList}',
    '<ask: does|has> {parent=customer} [have|got] {anyList}',
    '<past: <ask: did> (<mine: i>|we) have {anyList}>',
    '<ask: what|which> {list} (does|has) {parent=customer} [have|got]',
  ],
};

const planned =
  "[else] (<rest: 's left> [to do]|<rest: (do i have|have i) left [to do]>|'s on|(do i|do we) have going on|'s coming up|'s happening|'s planned|'s scheduled|do i have|i have|have i [got]|am i doing|do i do) [on] [for me]";

/** Questions that don't name the type of the records. Visits can be appointments and call reports. */
export const agendaForms: Forms = {
  'Get Sales Records': [
    "<ask: what|who> 's <type=appointments: <mine: <next: next|[the] first [thing]>>> [on (my|the) (calendar|agenda|schedule)|in my diary] [{onDays}]",
    '[{ask}] [my|the] <type=appointments: <type=tasks: (appointments|meetings|visits) and [my|the] (tasks|to-dos|reminders)|(tasks|to-dos|reminders) and [my|the] (appointments|meetings|visits)>> ({onDays} [{owner}]|{owner} [{onDays}])',
    '[{ask}] <type=appointments: <type=tasks: everything>> [i have [on]] ({onDays} [{owner}]|{owner} [{onDays}])|(what|how) <type=appointments: <type=tasks: (busy am i|am i up to|does it look)>> {onDays}',
    // Tasks are due on a day, and not in the afternoon.
    `<ask: what> <type=appointments: <type=tasks: ${planned}>> ({owner} [{onDays}]|{onDays} [{owner}])`,
    '<ask: is that> <type=appointments: <type=tasks: <rest: (it|all|everything) [i have] [left]>>> [for] {onDays}',
    // With a time and without "the", it can be new. The app knows if it isn't.
    "[{ask}|<ask: what 's|when 's>] (the|my|our) <type=appointments: {record=appointmentName}> {period=timeOfDay}",
    "[{ask}|<ask: is|what 's|when 's>] [the|my|our] <type=appointments: {record=appointmentName}> ({onDays}|{partOfDay})",
    // The app knows the day of the selected record.
    `(<ask: what> <type=appointments: <type=tasks: ${planned}>>|<ask: am i> <type=appointments: <type=tasks: free|busy>> [on]) ({thatDay}|{period=then})`,
    `<ask: what> <type=appointments: ${planned}> ({appointmentsAfter}|{period=timeOfDay}|{partOfDay=partOfThatDay}|{period=beforeThat})`,
    // Without "else", it's only the next appointment.
    '<ask: what> <type=appointments: else (do i have|have i [got]|is there) [on]> {period=besideThat}',
    "<ask: what> <type=appointments: 's> ({period=timeOfDay}|{period=beforeThat})",
    '<ask: what [else]> <past: <type=appointments: <type=callReports: did (i|we) have|<type=interactions: did (i|we) do|have (i|we) done>>> ({dateFilter} [{owner}]|{owner} [{dateFilter}])>',
    '<ask: what [else]> <past: <type=callReports: did (i|we) (log|report)> {callReportsAfter}>',
    '<ask: did (i|we)> <past: <type=callReports: (log|report) anything> {callReportsAfter}>',
    '<ask: what|how many> <type=opportunities: <past: (did (i|we) (<won: win|sell|close>|<lost: lose>)|have (i|we) (<won: won|sold|closed>|<lost: lost>)) ({dateFilter}|to {parent=customer} [{dateFilter}])>>',
    '<ask: did (i|we)> <type=opportunities: <past: (<won: win>|<lost: lose>) (any [deal(s)|opportunity|opportunities]|anything|a deal) {dateFilter}>>',
    '<ask: who|(which|what) (customers|accounts|companies)> <past: <type=appointments: <type=callReports: <visit: did (i|we) (see|meet|visit)>>> [(at|in|from) ({area}|{whoever})] {dateFilter}>',
    '<ask: who> <next=last: <type=appointments: <type=callReports: did i (speak (to|with)|talk (to|with)|<visit: see|meet>)>>> (at|from|in) {whoever}',
    '<ask: who> <past: <type=appointments: <type=callReports: did i (speak (to|with)|talk (to|with)|{callReportsValue})>> {dateFilter}>',
    '<past: <type=appointments: <type=callReports: <visit: did (i|we) (see|meet|visit)>>> [(anyone|anybody) (at|from)] {whoever} {dateFilter}>',
    '<past: <type=appointments: <type=callReports: did (i|we) ({callReportsValue}|speak (to|with)|talk (to|with))>> {whoever} {dateFilter}>',
    '<ask: did i [ever]> <type=callReports: (write up|write|log|report|file) (my|the|our) (visit|meeting|call|report)> (to|with|at|in|for|from) ({area}|{whoever})',
    '<past: <type=appointments: <type=callReports: <visit: (was i|were we)>>> (in|at|with) ({area}|{whoever}) {dateFilter}>',
    '<next=last: <type=appointments: <type=callReports: have (i|we) [ever] (<visit: seen|met|visited>|spoken (to|with)|talked (to|with)|called|contacted)>>> {whoever} [lately|recently|yet|before]',
    '<next=last: <type=appointments: <type=callReports: did (i|we) [ever] (<visit: see|meet|visit>|speak (to|with)|talk (to|with)|call|ring|phone|contact)>>> [(anyone|anybody) (at|from)] {whoever}',
    '<ask: <field=Contact: who>> <type=appointments: <next: am i (meeting|seeing|visiting)>> <pronoun=there: there>',
    '<ask: who> <type=appointments: {amISeeing}> <next: first> [{agendaTime}]',
    '<ask: who|(who|which|what) (customers|accounts|companies)> <type=appointments: {amISeeing}|do i have|have i [got]> ({agendaTime}|({owner}|{inPlace}) [{agendaTime}])',
    '<ask: where> <type=appointments: {amITo} (go|be)|am i [going|off to]> {onDays}',
    "<ask: how 's|how does|what 's|what does> <type=appointments: <type=tasks: {day=myDay} [look|looking|going] [like]>>",
    "<ask: how 's|how does|what 's|what does> <type=appointments: <type=tasks: my day> [look|looking] [like]> {dateFilter}",
    "<ask: how 's|how does|what 's|what does> <type=appointments: my (schedule|calendar|diary|agenda) [look|looking] [like]> {dateFilter}",
    "<ask: how 's|how does|what 's|what does> <type=appointments: [my|the] ({period}|{partOfDay}|{partOfDay=partOfThatDay}) [look|looking] [like]>",
    "<ask: how 's|how does|what 's|what does> <type=appointments: <type=tasks: {day} (look|looking) [like]>>",
    "<ask: what 's> <type=appointments: <type=tasks: {day}>> [like] [now]",
    "[{ask}] <ask: what> <type=appointments: <type=tasks: 's on>> {day=impliedToday}",
    "<ask: what> <type=appointments: <type=tasks: <rest: [else] 's ([for] the rest|left) of>>> ({day=myDay}|{onDays})",
    '<ask: who> <type=appointments: <type=tasks: ({amITo}|do i|have i to) {callVerb}>> [{onDays}]',
    '<ask: who> <type=appointments: {amITo} ({appointmentsValue}|see|visit)> {onDays}',
    '<ask: when> <type=appointments: <next: do i [have to]|will i>> (see|meet|visit) {whoever} [next]',
    // In a period, there can be several.
    '<ask: when> <type=appointments: do i [have to]|will i> (see|meet|visit) {whoever} {onDays}',
    '<ask: when|what time> <type=appointments: am i> ((in|at) ({area}|{whoever})|<pronoun=there: there|here>) {onDays}',
    '<ask: when|what time> <type=appointments: <next: am i [next]|(do i (have|need)|should i) to be|should i be>> ((in|at) ({area}|{whoever})|<pronoun=there: there|here>) [next|{onDays}]',
    '<ask: when> <next=last: <type=appointments: <type=callReports: (did (i|we) last (<visit: see|meet|visit>|speak (to|with)|talk (to|with)|contact|have contact with|{appointmentsValue})|(was i|were we) last in (contact|touch) with)>>> ({area}|{whoever})',
    '<ask: when> <type=appointments: <type=callReports: did (i|we) (<visit: see|meet|visit>|speak (to|with)|talk (to|with)|{appointmentsValue})>> {whoever} <next=last: last>',
    '<ask: when> <type=appointments: <next: (do|will) <pronoun=them: we> (meet|talk|speak|see each other)>> [again|next]',
    '<ask: when> <next=last: <type=appointments: <type=callReports: did <pronoun=them: we> last (<visit: meet>|speak|talk)>>>',
    '<ask: [when was] [the] last time> <next=last: <type=appointments: <type=callReports: (i|we) (<visit: saw|met|visited>|spoke (to|with)|talked (to|with)|called|rang)>>> ({area}|{whoever})',
    '<ask: what> <next=last: <type=callReports: <type=interactions: did ({parent=customer}|<pronoun=him: he|she>) (say|want|tell (me|us))>>> [{lastTime}]',
    '<ask: what> <next=last: <type=callReports: <type=interactions: did (<pronoun=them: we>|(i|we)) [last] (discuss|talk about|speak about|say|agree [on])|was (said|discussed|agreed)|was the (outcome|result)>>> ([{lastTime}] [{lastVisited}]|{lastVisited} {lastTime})',
    '<ask: what> <next=last: <type=callReports: <type=interactions: happened {lastTime}>>> [{lastVisited}]',
    '<ask: when> <next=last: <type=appointments: <type=callReports: <visit: (was i|were we) last>>>> ((at|in) ({area}|{whoever})|<pronoun=there: there|here>)',
    '<ask: when> <next=last: <type=appointments: <type=callReports: (was i|were we) last>>> [with] {whoever}',
    '<ask: when> <type=appointments: <type=callReports: <visit: (was i|were we)>>> ((at|in|with) ({area}|{whoever})|<pronoun=there: there|here>) <next=last: last>',
    '<ask: who> <past: <type=appointments: <type=callReports: <visit: (was i|were we)>>> (with|at) {dateFilter}>',
    '<ask: did> <next=last: <type=callReports: <type=interactions: ({parent=customer}|<pronoun=him: he|she|they>) (call|ring|phone|reply|answer|write|email)>>> [me|us] [back] [{lastTime}]',
    '[[{ask}] <ask: am i|i am|are we|when am i|when i am|(what|which) (day|days|morning|mornings|afternoon|afternoons) am i>] <type=appointments: <type=tasks: free|busy>> {onDays}',
    '[{ask}] my <type=appointments: <type=tasks: day>> {onDays}',
    "[{ask}|<ask: how 's|how does|what 's|what does>] my <type=appointments: <type=tasks: {day}>> [look|looking] [like]",
    '<ask: is> [my] {days} <type=appointments: <type=tasks: free|busy>>',
    '<ask: is> [my] ({partOfDay}|{period=timeOfDay}) <type=appointments: free|busy|ok|okay|possible|available>',
    '[<ask: are there|do i have|have i [got]>] <type=appointments: any [free] (slots|slot|gaps|gap|time)> {agendaTime}',
    "<ask: when 's> (my|the) [next] <type=appointments: free (slot|time|hour|gap|morning|afternoon)> {agendaTime}",
    '<ask: [when] (am i|i am|are we)> <type=appointments: free|busy> {agendaTime}',
    '<ask: do i have|have i [got]|is there> <type=appointments: ([any] [free] time|(a|any) [free] (slot(s)|gap(s))) [for (a|an) (call|visit|meeting|coffee|lunch)]> {agendaTime}',
    '[{ask}] <ask: when (am i|i am)> [next] <type=appointments: <next: meeting|seeing|visiting>> {whoever} [next]',
    '<ask: [when] am i> <type=appointments: meeting|seeing|visiting> [(anyone|anybody|somebody|someone) (from|at)] {whoever} [{dateFilter}]',
    '[<ask: do i have|[have] i [got]|got|is there>] <type=appointments: <type=tasks: anything [else] [on|planned|down|free|<rest: left>]>> ({onDays}|[on] {thatDay}|{owner} [{onDays}]|{onDays} {owner})',
    '<ask: do i (have|need) to> <type=appointments: (be|go) (anywhere|somewhere) [else]> ({agendaTime}|[on] {thatDay})',
    '[<ask: do i have|[have] i [got]|got|is there>] <type=appointments: anything [else] [on|planned|<rest: left>]> ({appointmentsAfter}|{period=timeOfDay}|{partOfDay=partOfThatDay}|{period=besideThat})',
    "[{ask}|<ask: what 's [on|in]>] ([my|the] <type=appointments: {calendar}> [{dateFilter}|for {partOfDay=partOfThatDay}]|{searchDays} 's <type=appointments: {calendar}>)",
    "[<ask: what> [else] ['s|was]|<ask: [do i have|have i [got]|got|is there|is] anything> [else]] <type=tasks: due> (({dateFilter}|{period=then}) [{owner}]|{owner} [{dateFilter}])",
    "(<ask: what> [else] ['s|have i [got]|do i have]|[is [there]|have i|do i have] anything [else]) <type=tasks: <overdue: overdue|late>|{urgent}> [{owner}]",
    "<ask: what> [else] <type=tasks: <mine: {amITo} (do|finish|complete|prepare)>|(needs|has) to (be done|get done)|have i [got] to do|(am|was) i supposed to do|('s|is) [there] [left|still] to do> [{dateFilter} [for ({parent=customer}|{him})]|(for ({parent=customer}|{him})|<pronoun=there: there|here>) [{dateFilter}]]",
    '<type=tasks: <overdue: overdue>>',
    "<ask: what> [else] 's <type=tasks: <open: due>>",
    '(<ask: what>|anything else) <type=tasks: <overdue: (am i|i am) (behind|late) (on|with)>>',
    '<ask: what> <type=tasks: <open: have not i done|have i not done>> [yet]',
    "<ask: what> 's <type=tasks: <open: [still] open|left [over]|outstanding>> {dateFilter}|<ask: what> 's [still] <type=tasks: <open: outstanding>> {owner}",
    '[<ask: is there|do i have|have i [got]>] <type=tasks: anything [else] [i need|i have] [left] to do> [{dateFilter}|for {parent=customer}]',
    "<ask: what> 's on (my|the) <type=tasks: list> [{tasksAfter}]",
    "<ask: what> 's on my <type=appointments: <type=tasks: plate>> [{onDays}|{owner}]",
    "<ask: what [else] ('s|do (i|we) have)|[is [there]|[do|have] (i|we) [have|got]] anything> [still] <type=opportunities: <type=tasks: <open: open>>> {owner}",
    "<ask: what> <type=opportunities: closes|'s closing|(are we|am i) [(likely|going|expected) to] (close|closing)|will close> {dateFilter}",
    "<ask: who> [else] <type=contacts: works|'s> (at|for|in) ({area}|{parent=company})",
    '<ask: who> <type=accounts: have not (i|we)|have (i|we) not> {contacted} [{inPlace}]',
    '({ask}|<ask: who are|what|which>) [the|our|all] <type=contacts: other (contacts|people)> [(do|have) (i|we) [have|got]|are [there]] (at|in|from) {parent=company}',
    '<ask: who> (should|do|can|could) i (talk|speak|turn) to (about <type=contacts: {areaOfWork}> (at|in) {parent=company}|(at|in) {parent=company} about <type=contacts: {areaOfWork}>)',
    "<ask: who> ['s] (<type=contacts: {contactsValue}>|(does|handles|'s in) [the] <type=contacts: {areaOfWork}>) (at|for|in) ({area}|{parent=company})",
    "(<ask: who 's>|{ask}|i need) (the|a|an) [new] <type=contacts: {wantedTitle}> (at|for|in|of) ({area}|{parent=company})",
    "<ask: what 's> <type=appointments: <next: next>> (with|at|for) {whoever}|<ask: when 's> (the|my) <type=appointments: <next: next> one> (with|at) {whoever}",
    '<ask: who> <type=contacts: {doWeKnow}> (at|in) ({area}|{parent=company}|the ({parent=company}|{parent=kindOfCompany}))',
    "<ask: is there|do (i|we) (have|know)|who 's|what 's the name of|i [have] (forgot|forgotten) the name of> <type=contacts: (anyone|anybody|someone) [else]|(the|that) (man|woman|lady|girl|guy|fella|person)> (at|from|in|with) ({area}|{parent=company})",
  ],
};

/** Questions about the record that the conversation is about. */
export const contextForms: Forms = {
  'Get In Context': [
    "[{ask}|<ask: open|go to>|<ask: what|who|when> ('s|are|was|were)] {his} ({list}|{child})",
    "[{ask}|<ask: what|who ('s|are)>] ({one} 's {list}|{list} (of|for|at|with) {one})",
    '<ask: does|do|has|have> {he} [have|got] {list} [with us]',
    '<ask: what> (does|do) {he} <type=opportunities: <open: want to (buy|order)>>',
    '<ask: what|which> {list} (does|do|has|have) {he} [have|got]',
    '<ask: who> [else] <type=contacts: works|{doWeKnow}> <pronoun=there: there|here>',
    "<ask: who> else <type=contacts: 's> <pronoun=there: there|here>",
    '[is there|do (i|we) know] <type=contacts: (anyone|anybody|someone|somebody) else> <pronoun=there: there|here>',
    "<ask: what> 's (my|our|the) <type=contacts: contact 's name> <pronoun=there: there|here>",
    '[{ask}|<ask: who> {is}] {colleagueOf}',
    '<ask: who> [else] <type=contacts: works> with ({him}|{parent=person})',
    "[{ask}|<ask: who are>] ({parent=person} 's|<pronoun=him: his|her|their>) <type=contacts: [other] (colleagues|coworkers|co-workers|workmates)>",
    '({ask}|<ask: who are|what|which>) [the|our|all] <type=contacts: other (contacts|people)> [(do|have) (i|we) [have|got]|are] <pronoun=there: there|here>',
    "<ask: who 's> the [new] <type=contacts: {wantedTitle}> <pronoun=there: there|here>",
  ],
};

/** Searches for single records and their notes. */
export const recordForms: Forms = {
  'Get Sales Records': [
    '[{ask}] <child=Address: directions|navigate|navigation|how do i get|(take|get|bring) me> (to ({object}|{him}|{placeOf})|<pronoun=there: there|here>)|[{ask}] <child=Address: directions|navigate>',
    // "Office" is also a phone number.
    "<ask: <child=Address: where> [exactly]> ({is} {placeOf}|{placeOf} {is})|[{ask}|<ask: what 's>] [the] {child} of {placeOf}",
    "[{ask}|<ask: what ('s|are)|are there|is there|do (i|we) have|i need>] [{every}|a|an|[the] (last|latest|most recent)] {child} [(of|for|on|about|from) ({object}|{him})|<pronoun=there: there|here>]",
    "[{ask}|<ask: what ('s|are)>] {record} ['s] {child}",
    '<ask: what> {child} ((do|have) (i|we) have|{is} [there]) (on|for|about|with) ({object}|{him})|<ask: what> {child} are there',
    "({ask}|<ask: who 's>) {record=person} {whereabouts}",
    "({ask}|<ask: open|go to|who 's|where are we with|how are we doing with|what 's the (story|latest) (with|on)|[is there] (any news|anything) (on|from|about)|how are things with|what ('s happening|'s new|'s going on) with>) ({object}|{him}|{he})",
    '<ask: what happened with> (<past: {object}>|{him}|{he})',
    '<ask: is there|are there|do (i|we) (have|know)> (a|an|<pronoun=it: another|any other|other>) {record=person} [{whereabouts}]',
    '<ask: is there|are there|do (i|we) (have|know)> <pronoun=it: another one|another>',
    '<ask: any> {record=person} {whereabouts}',
    '<ask: [is there|do (i|we) have] (anyone|anybody|someone) called> {record=person}',
    '{ask} ({record}|the ({record=kindOfCompany}|{record=company})) (in|from) ({town}|{town=county})',
    '[{ask}] [all] [the] [contact] (details|info|information|everything) (of|for|on|about) ({object}|{him})|({ask}|<ask: what are>) [all] {his} [contact] (details|info|information)',
    "({ask}|<ask: what are>) [all] [of] {record} 's [contact] (details|info|information)",
    // The contact's card shows all numbers.
    "<ask: how (do|can|could) (i|we) (reach|contact|get hold of|get in touch with)|what 's the best (number|way) (for|to reach|to contact|to get hold of)> ({object}|{him})",
    '<ask: what (do|should) (i|we) know about> {object}',
    '<ask: did (i|we) [ever]> <child=Note: (note|write) [down] (anything|something) [down]> (about|on|for) ({object}|{him})',
    "[{ask}|and|no|not (that|this) one|what about|how about|<ask: what|who> 's] {neighbor} [{oneOfType}]",
    '[{ask}|and|no|what about|how about] {namesake}',
    "[and] [<ask: what|who> ('s [on]|comes|(do i have|have i got) [on])] <pronoun=one: after (that|it)>|(and|what|who 's) <pronoun=one: then>",
    // Where the user is, or is going
    '<ask: i am [now|just|already] [back|here] (at|in|outside|near)|[i (am|have)] [now|just] ((arrived|parked) (at|in|outside)|(on (my|the) way|off|heading|driving) to|heading for|leaving|got to)> {record=company} [now]',
    '<ask: i am [now|just] (on (my|the) way|off|heading|driving) to> {record=person} [now]',
    "<ask: how 's> the {record=project} (going|doing|looking|coming along)",
    "<ask: how 's> {object} [going|doing|looking|coming along]",
    "<ask: how 's> [the|our|my] {record} (in|at) ({town}|{town=county}) [going|doing|looking|coming along]",
    '{oneOfType} {record}',
    '[{ask}] (the|my|our) <type=appointments: [phone] {appointmentsValue}> {appointmentsAfter}',
    '[<open: open>] {type} ({parent=customer}|{area})',
    "[{ask}|<ask: what 's>] ((my|the) <type=appointments: {period=startTime}> [one]|the one <type=appointments: {period=startAt}>)",
    "[{ask}|<ask: what ('s|was)>] {namedAppointment}",
  ],
};
