/*
 * Maps short follow-up wordings to the request they make, for a conversation where the user
 * answers a question or carries on from an earlier result. Both tables are keyed by request, and
 * each pattern under a key is one more way to say it. Values in braces are read through named
 * slots, some of them built here, and labels such as reply=YES or field=CloseDate attach a fixed
 * meaning to the words they enclose. One table holds choices, yes or no, cancelling, skipping and
 * paging; the other holds bare values, which often name no field and so depend on what was asked
 * before.
 */
import { compile, phraseSlots, type Reader, type Slots } from '../notation.ts';
import type { Forms } from './form.ts';

/** Reads a number that also has another meaning, depending on the question. */
const readBoth =
  (position: string, other: string): Reader =>
  (sentence, at) =>
    sentence
      .read(position, at)
      .flatMap(({ end, found }) =>
        sentence
          .read(other, at)
          .flatMap((each) => (each.end === end ? [{ end, found: [...found, ...each.found] }] : [])),
      );

/**
 * Slots for words that need more than one reading. The combined ones read both slots from the same
 * start and keep only pairs that end at the same word, joining what was found with the position
 * first. If the position ends at word 2 while the other slot ends at 2 and at 3, only the pair
 * ending at 2 remains; if either slot reads nothing, there is no result. So a plain list position
 * without a second meaning needs its own pattern, as Select has. Slots are looked up by string, so
 * renaming plainPosition means changing the argument in positionOrTime too, which type checking
 * won't catch.
 */
export const replyPhrases: Slots = {
  /** "The fifth" can be an item of a list or a day. */
  positionOrDay: readBoth('position', 'day'),
  /** "No, 3" can be an item of a list or a time. */
  positionOrTime: readBoth('plainPosition', 'clock'),
  plainPosition: compile('{position=shortNumber}'),
  ...phraseSlots({
    yes:
      'yes|y|ya|yep|yup|yeah|yea|sure [thing]|ok|okay|all right|alright|right|correct|exactly|absolutely|definitely|of course|certainly|' +
      'go ahead|go on|try again|retry|go for it|do (it|that)|please do|confirm|(save|create|add|confirm|keep|send) (it|that|this|(the|that|this|my) (task|reminder|note|visit|meeting|appointment|[call] report|deal|lead))|log the report|save|perfect|fine|great|grand|' +
      "lovely|brilliant|super|excellent|good|sound|(it|that|this) 's (right|correct|fine|good|ok|okay|perfect|great)|(looks|sounds|all) good|spot on|that will do|that works|that suits|works for me|i do",
    no:
      'no|n|nope|leave (it|that|this) [one]|do not bother|nah|no way|not (now|today|really)|rather not|i do not|' +
      'do not [(do|save|create|add|keep|log|send) [it|that|this]]|(discard|drop|scrap) (it|that|this)|' +
      "not (that|this) one|[that 's] (wrong|not right|incorrect)",
  }),
};

/**
 * Small wording differences decide the request here, so compare a new pattern with its neighbours.
 * "Leave it" is a NO reply, but "leave it blank" is Skip; "no" alone is a reply, but "no, forget
 * it" also fits Cancel. "Yes please go ahead" fits one YES pattern because a second yes phrase may
 * follow "please". In Show More the first pattern requires only the word "more", while the similar
 * one under Filter Sales Records also demands {qualities}. Patterns spell out "do not" and set 's
 * apart as its own word. A bare number fits Select through shortNumber, and valueForms also
 * accepts a lone {amount} or {clock} as a Reply.
 */
export const replyForms: Forms = {
  'Get Fields': [
    "[the] {position=ordinalOne} ['s] {field}",
    '<ask: how many> <field=Employees: people|employees> work (<pronoun=there: there|here>|(at|for|in) {object})',
  ],
  // "And the second" can also be a day.
  Select: [
    '{positionOrDay}',
    '[{ask}|open|select|choose|take|pick|[no] (i mean|i meant)] {one}',
    '[do] the same (for|to|with) {one}',
    '{but} ({positionOrDay}|{position=ordinalOne}|{positionOrTime})',
    "(and|what about|how about) ([on|for|of|with] {positionOrDay}|[on|for|of|with] {position=ordinalOne} ['s])",
    '(which|what) [one|{type}] {is} ({position=ordinalOne}|{one})',
    '{position=shortNumber}|{position=belowHundred}|{position=nth}|[and] {position=lastItem}',
  ],
  // "Give me until Friday" isn't about the records until then.
  'Update Sales Records': ['(give me|i need|i have) until <new: {onDay}>'],
  'Filter Sales Records': [
    '[and|what about|how about] [in|on] {period=nextOfList}',
    '(and|what about|how about|{ask}) {dateFilter}',
    '(and|what about|how about) {period=timeOnDay}',
    '(and|only|just|what about|how about) {partOfDay=partOfThatDay}',
    '(and|what about|how about) ({his}|{him})',
    '(and|also) [another] one (to|for) {record=person}',
    '<type=tasks: due> {dateFilter}',
    "[who 's [on]|which one 's|the one (who|that) 's] the <type=contacts: {wantedTitle}>",
    '[are there|is there] [any] more {qualities} [ones|{type}]',
    'and how many ({accountsByValue}|{contactsByValue}|{type})',
    '(only|just|and|now|what about|how about) [the|their] (<visit: visit(s)>|{appointmentsByValue}|{accountsByValue}|{contactsByValue}|{opportunitiesByValue}|{type})|[and|are there|is there] any [<open: open>|<overdue: overdue>] {type}',
  ],
  Reply: [
    "<reply=YES: {yes} [please|do] [{yes}|that 's it] [{yes}]>",
    '<reply=YES: [for] (this|that) one>',
    // Without a question, this is a new report.
    '<reply=YES: <type=callReports: log> (it|that|this)>',
    '<reply=NO: {no} [{no}|leave it]>',
    '(a|an|another) {oneOfType}',
    // Changes a new task, or filters a list.
    'and ({tasksValue} priority|{urgent})',
  ],
  Cancel: [
    '[no] (cancel|forget|stop) [about it]',
    '[{no}] (forget|stop) (it|that|this)',
    '[no] {cancel} ({it}|(the|this) {task})',
    '[{no}] (never mind|nevermind)|start over|start again|restart',
  ],
  Skip: [
    'i do not know|not sure|no idea',
    'skip [it|that|this|this one]',
    'leave (it|that) (out|empty|blank)',
    'none|nothing',
  ],
  'Show More': [
    '[{ask}|are there|is there] [some|any] more [results|of them|{type}]',
    '[{ask}] [the] next (page|ones)',
    '[{ask}|what about|how about] (the|all the|my|all) (rest|others|other ones|remaining ones)',
    'what else [is there]|any others|is that (it|all|everything)|[is there] anything else',
  ],
};

/** Values on their own. They answer a question, or continue a search. */
export const valueForms: Forms = {
  'Get Fields': ['{field}'],
  'Update Sales Records': [
    '{numberField} [to|at] <new: {amount}> [%|percent]',
    '{but} [{make} {it}] <new: {amount}> <field=WinProbability: %|percent>',
    '{addressField} <new: {phoneNumber}|{email}>',
    "{textField} ['s|:] [a|an] <new: {anyValue}>",
    "[the] {dateField} ['s|:] <new: {moment}>|<field=CloseDate: closes> [in|on] <new: {days}>",
    '{textField} : <new: {fieldText}>',
    '[the|{his}] [new] {textField} is <new: {fieldText}>',
  ],
  'Filter Sales Records': [
    "(and|what about) (of|from|for) {record}|(and|what about) {record=customer} 's",
    // Repeats the last request, such as a message, for somebody else.
    "[and] [for|to] {record=customer} ['s] (too|as well|the same)|[and] [the] same (for|to|with) {record=customer}",
    '(only|just) <mine: my> ones',
    '(and|only|just|what about|how about) ({conditions}|[the] ({accountsByValue}|{contactsByValue}))',
    '[{ask}] [no [sorry|wait]|and|only|just|what about|for|with] (those|them|[the] one(s)|those ones|these) ({conditions}|(that|which|who) are ({accountsByValue}|{contactsByValue}))',
    '(which|who|how many|[are there|is there|are|is] (any|anything)) [one|ones|of (them|these|those)] ({conditions}|[are] [{tier}] ({accountsByValue}|{contactsByValue}|<visit: visits>|{appointmentsByValue}))',
    '({accountsByValue}|{contactsByValue}|{qualities}|{type}) [ones] only',
    '[{ask}|are there|is there|which are] [and|only|just|what about] [the|any] {qualities} (one|ones [{conditions}])',
    '[no|only|just|{ask}|open] the ({town}|{record}) one(s)',
    '(only|just|what about|how about|and [now|then]|now|then) ({county}|{town}|{record}|{record=person} {whereabouts})',
    '(in|at) [the] {stages} [stage|phase] [{conditions}]',
    '({amountFilter}|{numberFilter}|{withStatus}|{withDeals}|{fromSource}|{closingOn}|{inPlace}|(with|at|for|from|to) ({parent=record} [(at|from|of) {parent=company}]|the {parent=record} (deal|opportunity|lead)|the {parent=company} account|{him})) [{conditions}] [only]',
    '({county}|{town}|{record}) only',
    '(he|she) works (at|for|in) ({parent=company}|{area})',
  ],
  Reply: [
    '{dateLimit}',
    "({partOfDay=partOfThatDay}|{moment}|{partOfDay}) ['s]",
    '{amount}',
    '{clock}',
    '{phoneNumber}',
    '{email}',
    '[a|the] {anyValue} [priority]',
    '[i (mean|meant)] {record=person} {whereabouts}',
    '{record=person} i (mean|meant)',
    '[the|my|our] {record} [{ofCustomer}]',
    '(the|my) {record=topic} [{task}|{appointment}|one] [{ofCustomer}]',
  ],
};
