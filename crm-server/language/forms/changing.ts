/*
 * Recognizes sentences that change, convert or delete existing records, and marks in them the
 * record, the field and the new value. The slots in changePhrases are building blocks, some
 * written as functions and the rest as phrases, and changeForms uses them by their names in
 * braces. Slots also use one another, as "change" contains "make" and "time" contains "newMoment",
 * so renaming a key or widening a slot affects the phrases that refer to it. The tag "new" holds
 * what the record should get, while tags such as "former", "presentTime" and "presentDay" hold
 * what it has now. Everything is declared at load time, and sentences are read later.
 */
import { compile, phraseSlots, type Slots } from '../notation.ts';
import type { Forms } from './form.ts';

/**
 * Compiled once, when the module loads, and shared by all calls of the "make" slot. It reads the
 * verb alone. The words that "make" inspects further on therefore remain for the rest of the
 * phrase, so that "{make} {object}" can still read "the visit" as its object.
 */
const readNewVerb = compile('make|put|set');

/**
 * A function gets the sentence and a position, and returns the possible readings from there, with
 * an empty list for no match. The "end" of a reading is where the next part of the phrase
 * continues. "definite" returns the position it was given, so it checks a word without using it
 * up: in "finished the drawings", "{definite} {object}" still offers "the" to the object.
 * "perform" moves on by one word, but looks for "instead" in the whole sentence. The slot "but"
 * may contain itself, which lets it read a run of such words, as in "no sorry actually".
 */
export const changePhrases: Slots = {
  /**
   * "Make appointment" and "set meeting" create records, unlike "make the visit half past 11" and "set main contact".
   */
  make: (sentence, at) => {
    // Which types suggest a new record depends on the verb. After "make", whatever the slot
    // "oneOfType" reads counts. Otherwise just tasks and appointments do, so a sentence that
    // starts with "set" or "put" and names another type can still be a change. The verb itself
    // isn't checked at this point: another word, or a position past the end, also gets the shorter
    // list, and readNewVerb then decides whether the word fits.
    const types = sentence.words[at]?.text === 'make' ? ['oneOfType'] : ['task', 'appointment'];
    // A slot counts as soon as it has at least one reading at the position. How far that reading
    // extends doesn't matter, and nothing it finds is kept, because this is a look ahead.
    // "appointmentsValue" is tried after either list of types, so its words suggest a new record
    // for all three verbs.
    const isType = (position: number) =>
      [...types, 'appointmentsValue'].some((slot) => sentence.read(slot, position).length > 0);
    // These words show that the record exists already, and they outweigh a type that follows:
    // "make the visit half past 11" is a change although "visit" is a type. The pattern covers the
    // whole word, so "item" doesn't pass as "it", and a verb at the end of the sentence compares
    // an empty text, which fails. The name of a text field directly after the verb counts as well,
    // as in "set main contact", but not after "make". Phrases that spell out "make" without braces
    // don't go through this check.
    const isKnown =
      /^(?:it|the|this|that|my|our|his|her|their)$/.test(sentence.words[at + 1]?.text ?? '') ||
      (sentence.words[at]?.text !== 'make' && sentence.read('textField', at + 1).length > 0);
    // Two positions are tested to leave room for one word before the type. In "make appointment"
    // the type is at at + 1, and in "make a visit" it is at at + 2 after "a". Neither sentence has
    // a word that makes the record known, so the result is empty, and phrases that need "{make}"
    // here can't match. In "make it 3 o'clock", "it" makes isKnown true, the types are not even
    // tried, and the verb is read. The slots "change" and "makeKnown" contain "{make}", so they
    // follow the same rule.
    return isKnown || !(isType(at + 1) || isType(at + 2)) ? readNewVerb(sentence, at) : [];
  },
  /** One record follows, and not a list as in "finished tasks". */
  definite: ({ words }, at) =>
    /^(?:the|my|our|it|this|that)$/.test(words[at]?.text ?? '') ? [{ end: at, found: [] }] : [],
  /** Appointments take place, and only tasks are done. But "do it on Friday instead" can also move an appointment. */
  perform: ({ words }, at) =>
    words[at]?.text === 'do' && !words.some(({ text }) => text === 'instead') ? [{ end: at + 1, found: [] }] : [],
  ...phraseSlots({
    change: '(change|update|{make}|edit|move|push|shift|bring|increase|raise|lower|reduce|bump|drop|cut)',
    move: '(move|swap|reschedule|rebook|<later: postpone|delay|push>|shift|<earlier: bring>|change|extend) {object} [back|forward|out]|<later: put {object} off|put off {object}>',
    time: '<new: {newMoment}>',
    sameTime: '{onDay} [at] [the] same time|[at] [the] same time {onDay}',
    newMoment:
      '(<half=am: the morning>|<half=pm: the (afternoon|evening)>) [{comma}] [at|say|around] {clock}|{clock}|{moment}|{sameTime}|{clock} ({onPartOfDay}|{onDay})|{clock=startOfPart}|{partOfDay=halfDay}',
    done: '<new: <completed: done|completed|complete|finished>|<won: won>|<lost: lost>|<canceled: canceled|cancelled>|<critical: critical>>',
    listValue: '<new: [a|the] [phone] ({urgent}|{anyValue}) [stage|priority [one]|[priority] {oneOfType}|one]>',
    cancel: '<new: <canceled: cancel|call off>>',
    /** Only for appointments: "drop the samples at Kerrigan" is an errand. */
    dropped:
      '<new: <canceled: drop|skip|scrap|ditch>> (the|my|our) <type=appointments: {record=appointmentName}|{appointment}> [{ofCustomer}] [{onDays}]',
    customerValue:
      '<new: {parent=customer} [(at|from|of) {parent=company}]|the {parent=record} (deal|opportunity|lead)|the (deal|opportunity|lead) {parent=record}>',
    /** "Ciara and Tomasz" */
    invited: '<new: {him}>|<new: ({parent=person}|{parent=role}) [[{comma}] and ({parent=person}|{parent=role})]>',
    correction: '<new: {newMoment}|{amount}|{shift}|{duration}>',
    /** "He can do Thursday", "she'd prefer three o'clock" */
    offers: "(can|could) [only|also] (do|make)|has time|'s [only|also] (free|available|happy (to do|with)|ok with)",
    wishes: 'would (like|prefer|rather (do|have))|prefers|want(s)|suggested|suggests',
    /** A value that a change can have. */
    newValue: '{correction}|{shift=distance}|{days}|{phoneNumber}|{email}',
    late: '[(i|we) (am|are|will be)|i am going to be] [running] [about|around] <new: {shift=distance}> late',
    makeKnown: '({make}|move|change|push) {object} [out|back|forward] [to|till|until]',
    /** "His number has changed, it's 087 123 4567" */
    isNow: "'s [now]|[has] changed to|['s|has] changed [{comma}] [and|to] {it} 's [now]",
    /** "It's gone up to 60k" */
    went: "['s|has] [now] (gone|went|risen|dropped|come|came) [up|down] to|'s (up|down) to",
    /** "No, wait", "yes, but" */
    but: "(that 's wrong|(save|keep|do) (it|that) but|no|nope|nah|sorry|actually|wait|hang on|but|i mean|i meant|i said|yes|yeah|yep|yup|sure|ok|okay|right) [and] [{but}]",
  }),
};

/** New values, by the slot of their fields. */
const newValues = {
  dateField: '{clock}|{moment}',
  numberField: '({amount}|{amount=percentage}) [%|percent]',
  addressField: '{phoneNumber}|{email}',
  textField: '{fieldText}',
};

/**
 * Cancelling is an update here: "cancel" and "call off" give the new value "canceled", whereas
 * "delete", "remove" and "erase" with an object lead to Delete Sales Records. The entries of
 * newValues expand to four phrases per field, sixteen in total, so a field added there gets all
 * four wordings. In the first of them, a text field requires "to", "as" or "at", which dates,
 * numbers and addresses can omit: "change the close date Friday" fits, but free text needs the
 * word to show where it starts. Phrases without a "new" tag, such as "edit {object}", name what to
 * change but no value.
 */
export const changeForms: Forms = {
  'Update Sales Records': [
    "(add|save|i have [got]|there 's) [this|the|a|{his}] [new] <field=MobileNumber: [phone] number> (of|for) ({record=person}|{him}) [:] <new: {mobileNumber}>",
    // Days and times
    '<type=tasks: {perform}> {it} [on] <new: {days}>',
    '(i will|i am going to) {record=plannedErrand} <new: {onDay}>',
    // The first time is the old one. "Make it from 2 to 4" has both a start and an end.
    '{move} (from|at) {presentTime=clock} to <new: {clock} [{onDay}]>',
    '{move} from {presentDay=days} to {time}',
    '<field=EndDate: extend|lengthen|shorten|prolong> {object} (to|until|till) <new: {clock}>',
    '({make} {it}|{it} (ran|runs|went on|goes on)) <field=EndDate: until|till> <new: {clock}>',
    '<field=EndDate: finish|end> [{it}] (at|by) <new: {clock}>|({it}|{object}) <field=EndDate: finishes|ends> (at|by) <new: {clock}>',
    '{move} <new: {shift=following}>|[{but}] {make} {it} <new: {shift=besideOwn}>',
    '{move} (to|until|till|for|on) {time}',
    'put {definite} {object} <new: {onDay} {atTime}>',
    '<later: leave> {it} (till|until) {time}',
    '(move|push|change|reschedule|set|make) to ({correction}|{listValue})',
    '[{but}] (push|move|put|shift|postpone|delay|bring|reschedule) {object} <new: {shift}>',
    '(push|postpone|delay|move|shift) {object} [by] <new: {shift=distance}>',
    '(put {object} off|put off {object}) [by|for] <new: {shift=distance}>',
    '{late} [{comma}] [so|and] [please|can you] (push|postpone|delay|move|shift) {object} [back|out]',
    '(bring|pull) {object} <new: {shift=forward}>',
    '[start] <new: {shift}|{duration}>',
    '[{but}] ({make}|do|have|move|push) ({named}|{object}) [to|at] {correction}',
    '[{but}] {make} {object} <new: {duration=newLength}>',
    '[{but}] ({make}|extend|lengthen) {object} <new: {shift=extension}>',
    '[{but}] {change} {object} [back|forward|up|down|out] to {correction}',
    // Corrections
    '{but} [for|with|at|to] {customerValue}',
    '(add|put|use|set) <new: {parent=customer}|{him}> [down] as [the] [main] <field=Contact: contact> [(on|for|of) {object}]',
    'make <new: {parent=customer}|{him}> the [main] <field=Contact: contact> [(on|for|of|at) {object}|<pronoun=there: there>]',
    "(move {record=person}|({record=person}|{he}) (['s|has|have] moved|now works|is now|works now)) <field=Account: to|at|with> <new: {parent=company}>",
    '[the] [main] <field=Contact: contact> is <new: {parent=customer}>',
    '<new: {parent=person}> is (the|our|my) [main] <field=Contact: contact> [person]',
    // Only appointments have guests, but deals have several contacts, too.
    '<type=appointments: <field=Guests: invite>> {invited} [along]',
    '<field=Guests: invite|add|bring|include|copy|cc> {invited} [along] [(to|in) {object}]',
    '(put|have) {invited} <field=Guests: in|on|into> {object}',
    '(take|remove|drop|leave|uninvite|disinvite) {invited} <field=FormerGuests: off|from|out of> {object}',
    "{invited} <field=FormerGuests: (is not|'s not|will not be|are not) (coming to|joining|at|attending)|(can not|will not) (make it to|come to|join|attend)> {object} [any more|anymore|after all]",
    "{invited} <field=Guests: should come|'s coming|is joining|will come|will join> [along|{also}]",
    '<field=Guests: can|could> {invited} (come|join) [along|{also}]',
    '<field=Guests: with> {invited} {also}',
    // After a report
    '{invited} <field=Guests: (was|were) (there|present|with (me|us)|in the meeting)|joined [(me|us)]> [{also}|along]',
    '(add|put|use) the (<field=Account: account|customer|company|client>|<field=Contact: contact>) <new: {parent=wholeCustomer}>',
    '(add|put|use) the (deal|opportunity|lead) <new: {parent=wholeName}>',
    '[{but}] ((make|set|put|change) {it}|{itIs}) [to|for|with|at] {customerValue} [not {former=customer}]',
    '[{but}] not ({former=customer}|{former=him}) [but] [{itIs}] [for|with|at|to] {customerValue}',
    '<field=Account: link|connect> {it} to {customerValue}',
    '({but}|[{but}] (make {it}|{itIs})) (for|with) <new: {him}>',
    '{but} [and] <new: {priority}|{opportunitiesValue}|{leadsValue}>',
    '[{but}] [{makeKnown}] (<new: {moment}> [and] [{makeKnown}] <new: {priority}>|<new: {priority}> [and] [{makeKnown}] <new: {moment}>)',
    '{but} [to] {correction}',
    '({correction}|[for|with|at] {customerValue}) (instead|actually)',
    "[{but}] [for {him}] ({correction}|<new: {shift=besideOwn}>) ('s [much] (better|best)|(would (be|suit|work)|suits|works) [much] [better|best]) [for (me|us|him|her|them)|(me|us|him|her|them) [better]]",
    '[{but}] [can we|lets] (do|say) {correction}',
    // "He can do three o'clock", "she'd prefer Thursday"
    '({parent=customer}|{he}) <type=appointments: {offers}> <new: {newMoment}|{shift}>',
    '({parent=customer}|{he}) <type=appointments: {wishes}> [it|that] <new: {moment}|{shift}>',
    '[{but}] <new: {sameTime}>',
    '[no] not ({former=day}|{former=tonight}|{former=period}) [but] {correction}',
    // The main date of any record, such as the due date of tasks
    '{change} [the|its] (date|day|time) (to|on|from {presentDay=days} to) {time}',
    // Fields
    '(push|move|bring|put) [the|{his}] {dateField} [(of|for|on) {object}] <new: {shift}>',
    '(push|move|extend|postpone|delay) [the|{his}] {dateField} [(of|for|on) {object}] [by] <new: {shift=distance}>',
    '(bring|pull) [the|{his}] {dateField} [(of|for|on) {object}] <new: {shift=forward}>',
    "([{his}|the|{object} 's] [new] {addressField}|the {addressField} (of|for) {object}) {isNow} <new: {phoneNumber}|{email}>",
    '{change} [the|{his}] {textField} [back to] {listValue}',
    ...Object.entries(newValues).flatMap(([field, value]) => [
      `({change}|and) [the|{his}] {${field}} [(of|for|on) {object}] [up|down|back|forward|out] ${field === 'textField' ? '(to|as|at) [:]' : '[to|as|at]'} <new: ${value}>`,
      `{change} {object} 's {${field}} (to|as|at) [:] <new: ${value}>`,
      `[the|{his}] {${field}} should be [:] <new: ${value}>`,
      `make [the|{his}] {${field}} <new: ${value}>`,
    ]),
    "{object} ('s now|[has|was] moved to) {correction}",
    // "Wrong number, it's 086 123 4568"
    "[that 's the|{his}|the] (wrong {addressField}|{addressField} is (wrong|not right)) {comma} [it 's] <new: {phoneNumber}|{email}>",
    "[the] <field=WinProbability: [win] (chance|probability)> 's [now] <new: {amount}> (%|percent)",
    "({object}|[and] {he}) [now] <field=CloseDate: closes|'s closing|(will|is going to|are going to) (close|sign)> ([on|in|at] <new: {days}>|<new: {shift}>) [now|instead]",
    "{object} ('s [now]|now) <field=Amount: worth> [about|around|roughly] <new: {amount}>",
    // "The blast chiller is 18,000"
    "{object} 's [only|just|about|around|roughly] <new: {amount}>",
    '({change} {it} to|{itIs}) <new: {phoneNumber=fullNumber}|{email}>',
    '{change} {it} to <new: {phoneNumber}>',
    "({object}|{he}) has a new {addressField} [{it} 's|:] <new: {phoneNumber}|{email}>",
    '[(add|save) [a|the]] new {addressField} (of|for) ({record=person}|{him}) [:] <new: {phoneNumber}|{email}>',
    '(add|save) [{his}|the|a|this] {addressField} [(of|for) ({object}|{him})] [:] <new: {phoneNumber}|{email}>',
    "[{but}] <new: <nothing: remove|clear|delete|drop|take out>> [the|{his}|{object} 's] (date|day|{dateField}|<field=Location: location>|{addressField}|{numberField}|{textField})",
    '[{but}] [with] <new: <nothing: no|without>> [a|any] [due] date',
    // States
    '[{but}] (mark|put|{change}) {object} [back|down|on] [as|to|in|into|on|at] ({done}|{listValue})',
    "({object} 's|{itIs}|{one}) [now|only|just|still] ({done}|(in|at|a|(gone|moved|on) (to|into)) {listValue}|<new: {leadsValue}|{priority}>) [now|too|as well]",
    '(we|they) are [now] (in|at) <new: {opportunitiesValue}> [now]',
    '(i|we) [have] <new: <won: won>|<lost: lost>|<completed: done|finished|completed>> {object}',
    'we [have] <new: <won: got>> ({it}|the {object})',
    '<new: <completed: complete|finish|(tick|cross|check) off|tick>> ({object}|(the|my) {record=topic})',
    '<new: <completed: tick>|<canceled: call>> {it} off',
    '<new: <completed: finished|done>> {definite} {object}',
    '[i am] <new: <completed: done|finished>> with ({it}|{one}|[the|my] ({task}|{appointment}) [{ofCustomer}]|(the|my) {record=clearTopic})',
    // Deals are open then, and tasks not started.
    '[{but}] <new: <open: {reopen}>|{qualify}> {object}',
    '[{but}] {it} {is} <new: <open: {stillOn}>> [after all]',
    '<new: <won: won>|<lost: lost>> (the|our|my) {object}|<new: <lost: lose>> {object}',
    "[the|my] {parent=record} ['s] {task} [is] {done}",
    '(mark|set) [as] {done}',
    // "I've sent the site drawings" completes the task to send them.
    '[i|we] [have] [just] <new: <completed: sent|ordered|returned|confirmed|checked|prepared|written|updated>> (the|my) {record=topic}',
    '[i|we] [have] [just] <new: <completed: sent|ordered|returned|confirmed|checked|prepared|written|updated>> {it}',
    '({it}|<pronoun=it: they>) {is} [now] <new: <completed: sent|ordered|returned|confirmed|checked|prepared|written|updated|bought|paid|printed|collected>>',
    '[i|we] [have] [just] <new: <completed: {pastErrandVerb}>> {record=doneErrand}',
    '{record=doneThing} {is} [now] <new: <completed: {pastErrandVerb}>>',
    '(the|my) {record=topic} {is} {done}',
    '({object}|(the|my) {record=topic}) <later: can wait (until|till)> {time}',
    // "Ronan cancelled our meeting today"
    "({parent=person}|{he}) ['s|has|had to] [just] <new: <canceled=byOther: cancelled|canceled|cancel>> (our|the|my|{daysOf}) <type=appointments: meeting|visit|appointment|call> [{onDays}]",
    "({parent=person}|{he}) ['s|has [to]|had to|needs to|must] [just] <type=appointments: <new: <canceled=byOther: cancelled|canceled|cancel>>> [on (me|us)] [{onDays}]",
    "({parent=person}|{he}) <type=appointments: <new: <canceled=byOther: can not (make it|come)|'s not coming>>> [{onDays}]",
    '({it}|[the|my|our] <type=appointments: meeting|visit|appointment|call> [(with|at|to) {whoever}]) is <new: <canceled: off>>',
    '<new: <canceled: take|remove|delete|strike>> {object} (out of|off|from) (my|the) {calendar}',
    '<new: <completed: [all] done|finished|i already did [it|that]|i did (it|that) already>>',
    '[the|my] {record=clearTopic} [{task}] [is] {done}',
    '({it}|{object}) (will [only] take|takes|lasts|will [only] last|<was: took|lasted>) [only|about|around] <new: {duration=newLength}>',
    '(shorten|lengthen|extend) {object} to <new: {duration=newLength}>',
    '{change} <field=CloseDate: close|closing> [to] <new: {moment}>',
    '[{change}] {object} to <new: {amount}> <field=WinProbability: %|percent>',
    "({object} 's|{make} {it}) [now] [at] <new: {amount}> <field=WinProbability: %|percent>",
    "{object} ('s|has) [now|been] ((moved|pushed|rescheduled|postponed|changed) to|at|on) <new: {newMoment}> [now|instead]",
    '<type=opportunities: close> ({one}|{it}) [on|in|at|by] [the] <field=CloseDate: <new: {days}>>',
    '{cancel} {object} [[because] {absence}]',
    // "Cancel the visit, Eoin is sick" is the visit with Eoin.
    "{cancel} {object} {comma} {parent=person} 's (sick|ill|away|on (leave|holiday|holidays)|not (there|in|available|coming))",
    '{dropped}',
    'close {object} as {done}',
    '(mark|set) [the|my] {record=clearTopic} as {done}',
    '[the] <type=tasks: task> {done}',
    '[{but}] {itIs} [only|just|about|around|roughly] <new: {duration=newLength}>',
    '[{but}] (book|schedule|arrange) {it} again (for|on|at) {time}',
    '[{but}] ({itIs} [now|actually|more like|closer to|about|around]|{it} {went}) {correction}',
    "[{his}|the] {numberField} ('s [now]|{went}) [about|around|roughly] <new: {amount}>",
    '({he}|{object}) [have|has] [got] a <field=Amount: budget> of [about|around|roughly] <new: {amount}>',
    '({he}|{parent=customer}) <field=Amount: can (spend|pay)|want(s) to spend|will (spend|pay)|get(s) it for> [up to|about|around|roughly] <new: {amount=money}>',
    '{object} <field=Amount: costs> [about|around|roughly] <new: {amount=money}>',
    '{it} (came [in]|{is}) <field=Source: from|via|through> [a|an|the] <new: {leadSource}>',
    '(rank|rate) {object} [as] <new: {leadsValue}>',
    "({he} ('s|are)|{object} is) [now] [a|an|the] [new] <new: {jobTitle}|{accountsValue}>",
    '{change} {it} to [a|the] <new: {jobTitle}>|{it} is [now] [a|the] <new: {jobTitle}> [now]',
    '({he}|{object}) [has|was] [just] (got|been|was) promoted to [a|the] <new: {jobTitle}>',
    '[{but}|and] [{itIs}] <field=Location: at|in> <new: {town=newPlace}>',
    '[{but}|and] ({itIs}|(the|my) {appointment} {is}) [now] <field=Location: at|in> <new: {town}|{town=newPlace}>',
    '[{but}] <pronoun=it: it> {is} <field=Subject: about> (<new: {briefMatter}> {comma} [and] not {former=comment}|<new: {comment}>)',
    // Names, and records to open in a form
    '<field=Name: call> <pronoun=it: it> ({newName} [<text: (for|to|with) {customer}>]|{errand})',
    // "Rename the reference visit to still house visit": without "to", the visit could be the one to the still house.
    '<field=Name: rename|name> {object} (to|:) ({newName}|{errand})',
    '<field=Name: rename|name> {object} ({newName}|{errand})',
    '(do|have) {object} (at|on) {time}',
    // Tasks, as in "the drawings"
    '(move|push|put [off]|postpone|shift|reschedule|delay) (the|my) {record=topic} [back|forward|out|off] (to|until|till) {time}',
    '(push|postpone|delay|move) (the|my) {record=topic} [by] <new: {shift=distance}>',
    '{object} (starts|begins) [now] [at|on] <new: {newMoment}>',
    '{object} {is} [now] <field=Location: at|in> <new: {town}|{town=newPlace}>',
    // "Move Sinéad to Thursday" and "cancel Ronan" are about the appointment with them.
    '<type=appointments: (move|push|postpone|reschedule|shift|bring)> ({town}|{parent=customer}) [back|forward|out] (to|until|till) {time}',
    '<type=appointments: (move|push|postpone|shift|bring)> ({town}|{parent=customer}) <new: {shift}>',
    '<type=appointments: make> ({town}|{parent=customer}) {time}',
    '<type=appointments: {cancel}> ({town}|{parent=customer}) [{onDays}]',
    // "Aoife can't make it today, move her to Friday"
    '[({parent=person}|{he}) can not (make it|come) [[on] {former=days}] {comma} [so|please|and]] <type=appointments: (move|push|postpone|reschedule)> {him} (to|until|till) {time}',
    '(edit|change|update|reschedule|rebook|move|postpone) {object}',
    '(edit|change|update) (the|{his}) {field} [(of|for) {object}]',
    "(edit|change|update) {object} 's {field}",
  ],
  // The app refuses all of them, so it doesn't matter which record it is.
  // The app does this on the page of the lead.
  'Convert Lead': [
    'convert ({it}|{object}) [(to|into) [a|an] [new] (deal|opportunity)]',
    'turn ({it}|the lead) [into] (a|an) [new] (deal|opportunity)',
  ],
  'Delete Sales Records': ['(delete|remove|erase) {object}', '(delete|erase) {message}'],
};
