/*
 * Maps the many ways in which users describe an appointment to one standard request each: the key
 * is the request, and its array holds the wordings that lead to it. Slots in a wording supply the
 * parts of the key with the same name, and "…" stands for the remaining words. A number after a
 * name, as in `customer2`, keeps two values of one kind apart. Some keys add what the user didn't
 * say: lunch is at 13:00, dinner at 19:00, a morning runs from 9:00 to 12:00 and a day off lasts 8
 * hours from 9:00. Wordings with the same result belong in one array, because an object can't hold
 * a key twice.
 */
import type { Phrases } from './phrases.ts';

const putIn = '(put|stick|pop|throw|slot|squeeze|fit|pencil|enter|write|add)';
/** "Put that in the diary" after an event. */
const putItIn = `${putIn} [it|that|this] [down] ({diary}|in)`;
/** Reserves time for the user. */
const keep = '(block|keep|hold|leave|reserve|set aside) [out|off]';
/**
 * What may follow the reserved time, as in "keep Friday afternoon free". The brackets are part of
 * the text, so patterns can insert it without making it optional themselves, and "block Friday
 * afternoon" fits as well. Both lead to an appointment called Blocked from 13:00 to 17:00. With a
 * purpose, "keep Friday afternoon free for training" fits the pattern that ends in `for {thing}`,
 * and the appointment is called training, with the same hours. "Out" and "off" are in `keep` too,
 * because they can come straight after the verb, "block off Friday morning", or after the time,
 * "block Friday morning off".
 */
const free = '[free|clear|open|out|off]';

/** Appointments, including those that users describe without "create an appointment". */
export const appointments: Phrases = {
  // Two at once
  'Create a visit with {customer} {exactDay} {time}, another visit with {customer2} {time2}': [
    '(two|2) visits {exactDay}, {customer} {time} and {customer2} {time2}',
    `${putIn} {customer} and {customer2} (in|down) (for|on) {exactDay}, {time} and {time2}`,
  ],
  'Create a meeting with {customer} {exactDay} {time}, another meeting with {customer2} {time2}': [
    '(two|2) (meetings|appointments) {exactDay}, {customer} {time} and {customer2} {time2}',
  ],

  // "Book a meeting"
  'Create {aMeeting} with {customer} {start}': [`${putIn} {aMeeting} with {customer} ({diary}|in) {start}`],
  'Create {aMeeting} to {customer} {start}': [`${putIn} {aMeeting} to {customer} ({diary}|in) {start}`],
  'Create {aMeeting} with …': [`${putIn} {aMeeting} ({diary}|in) with …`],
  'Create {aMeeting} {wordsWithDay}': [
    '[i|we] (create|add|make|book|schedule|plan|arrange|organise|organize|set up|set|fix up|fix|get|have|do|need|want) [me] {aMeeting} {wordsWithDay}',
    "(i've|we've) [got] {aMeeting} {wordsWithDay}",
    '(can|could|shall) (i|we) (do|have|book|arrange|schedule|plan|fit in|squeeze in) {aMeeting} {wordsWithDay}',
  ],
  'Create {aMeeting} {wordsWithDay} {startDay}': ["{startDay}, (i've|we've) [got] {aMeeting} {wordsWithDay}"],
  'Create {aMeeting} …': [
    `${putIn} [me] [in|down] [for] {aMeeting} …`,
    '(no|sorry|actually), i (mean|meant) {aMeeting} …',
  ],
  'Create a {gatheringType} {start} with …': ['[new] {gatheringType} {start} with …'],
  'Create a {gatheringType} with {customer} {wordsWithTime}': [
    '[a|an] [new] {gatheringType} with {customer} {wordsWithTime}',
  ],
  'Create a call {start} with …': ['[a] [new|quick|short] [phone|video] call {start} with …'],
  'Create a call with {wordsWithTime}': ['[a] [quick|short] [phone|video|conference] call with {wordsWithTime}'],
  'Create a call with {name} {wordsWithTime}': [
    '{name} (will|is going to) (call|ring|phone) (me|us) [back] {wordsWithTime}.',
  ],
  // Not only customers: "lunch with the lads"
  'Create an appointment, lunch with {thing} at 13:00 {startDay}': ['lunch with {thing} {startDay}.'],
  'Create an appointment, dinner with {thing} at 19:00 {startDay}': ['dinner with {thing} {startDay}.'],
  'Create a coffee with {customer} {startDay}': ['coffee with {customer} {startDay}.'],
  'Create an appointment, {thing} {dayAndTime}': ['[new] (appointment|meeting) {dayAndTime} {thing}'],

  // With customers
  'Create a {meeting} with {customer} on {exactDay} {startTime}': [
    `({must}|i said i'd|i promised to) ({contactVerb}|talk|speak|catch up) [to|with] {customer}, ${putIn} [in] a {meeting} [in] [for|on] {exactDay} [{startTime}]`,
  ],
  'Create a {meeting} with {customer} {start} in {customer2}': [
    `{must} be in {customer2} {start} for a {meeting} with {customer}, [${putItIn}]`,
  ],
  'Create a {meeting} with {customer} {start}': [
    "[i'm|we're] (meeting|seeing|catch up with|meet up with|meet|sit down with) {customer} (over|for) [a] {meeting} {start}",
    `${putIn} {customer} (in|down) for [a] {meeting} {start}`,
  ],
  'Create a {meeting} with {pronoun} {start}': [`${putIn} {pronoun} (in|down) for [a] {meeting} {start}`],
  'Create an appointment called {place} {start}': ['{must} be {place} {start}'],
  'Create a meeting with {customer} {start} for {length}': [
    '(get|find|book|schedule|put in) [me] {length} with {customer} {start}',
    "(i|we|i'd|we'd) (need|want|would like|like) {length} with {customer} {start}",
  ],
  'Create a {meeting} with {whom} that day {startTime}': [
    'invite {whom} (to|for) [a] {meeting} (after that|after it|afterwards|that day|the same day), {startTime}',
  ],
  'Create a {meeting} with {whom} {start}': ['invite {whom} (to|for) [a] {meeting} {start}'],
  'Create a {meeting} with {name} {start}': [
    '{name} (wants|want|asked for|would like|needs|need) [to have] a {meeting} {start}',
  ],
  'Create a meeting with {name} {start}': [
    `{name} (wants|want|asked|would like) to (meet|see) [me|us|up] {start}, [${putItIn}]`,
  ],
  'Create a meeting with {customer} {start}': [
    '{customer} (is|are) (coming|calling|dropping|popping) [in|into|over|out|up|down|by|round|here] [to (see|meet|visit) (me|us)] {start}.',
    '(catch up|meet up|sit down) with {customer} {start}',
  ],
  'Create a meeting with …': [
    '(book|get|find|put in|create|set up|arrange|schedule) [me] (a slot|some time|time|something) with …',
    `${putIn} me (in|down) with …`,
  ],
  'Create a visit with {customer} {start}': [
    `(i'm|we're|i'll be|i'll) [going to] (seeing|see|meeting|meet|visiting|visit) {customer} {start}, [${putItIn}]`,
    'visit {customer} {start}.',
  ],
  'Create a visit with {customer} {start} {length}': [
    `{must} (drive|go|head|pop|travel) [up|down|over|out] to (see|meet|visit) {customer} {start}, [${putItIn} [for] [{length}]]`,
  ],
  // Not "before Friday", which is a task
  'Create a visit with {name} {start}': ['({must}|i want to) (see|visit|meet) {name} [again] {start}'],
  'Create a visit with {customer} {startDay}': ['(see|meet) {customer} {startDay}.'],
  'Create a visit with {wordsWithTime}': ["(i'm|we're) (meeting|seeing|visiting) {wordsWithTime}"],
  'Create a visit with {customer} {wordsWithTime}': ['visit {customer} {wordsWithTime}'],
  'Create a visit there {start}': ["[i'll] go back [there] {start}", '(schedule|arrange|plan) one {start}'],
  'Create one {start}': [`${putIn} [me] one [in|down] {start}`],
  'Create a visit to {customer} {startDay} {startTime} {length}': [
    "{startDay}, (i'm|we're|i'll be|we'll be) [over|out|down|up] (in|at|with) {customer} {startTime} [{length}].",
  ],
  'Create a visit to {customer} {start}': [
    "[i'll|i'm|we're|i'll be] (call|drop|dropping|pop|popping|go|going|swing) (over|in|into|out|round|around|down|up|by) [to|at] {customer} {start}",
    `(i'll|we'll) be [over|out|down|up] (in|at|with) {customer} {start}, [${putItIn}]`,
  ],
  'Create an appointment with {customer} {dayAndTime} about {text}': ['{dayAndTime} with {customer} about {text}'],
  'Create an appointment with {customer} {dayAndTime}': ['{dayAndTime} with {customer}'],
  'Create a {gatheringType} with {customer} {dayAndTime}': [
    '{dayAndTime}, [a] {gatheringType} with {customer}',
    '{dayAndTime}, {customer} {gatheringType}',
  ],
  'Create a call with {customer} {dayAndTime}': ['{dayAndTime}, [a] [quick] [phone|video] call with {customer}'],
  'Create a {gatheringType} to {customer} {dayAndTime}': ['{dayAndTime}, [a] {gatheringType} to {customer}'],
  'Create a {gatheringType} to {customer} {startDay} {startTime}': [
    '{startDay}, [a] {gatheringType} to {customer} {startTime}',
  ],
  'Create a {gatheringType} {customer} {wordsWithTime}': ['[new] {gatheringType} {customer} {wordsWithTime}'],
  'Create an appointment, {name} {start}': [`${putIn} {name} (in|down) {start}`],

  // Time without customers
  'Create an appointment called {away} {start}': ['(put|mark|set) me [down] as {away} {start}'],
  'Create an appointment called {away} at 9:00 for 8 hours {startDay}': [`(i'm|i'll be) {away} {startDay}, ${putItIn}`],
  'Create an appointment called {dayOff} at 9:00 for 8 hours {startDay}': [
    "[i'm|i'll be|book me|book|take] {dayOff} {startDay}",
    "[i'm] (book|take|taking|have|mark|put) [me] [(the|all) [whole|entire|full] [day] [of]] {startDay} {dayOff}",
  ],
  'Create an appointment called {thing} {startDay} {startTime}': [`${keep} {startDay} ${free} for {thing} {startTime}`],
  'Create an appointment called {thing} {weekday} from 9:00 to 12:00': [
    `${keep} [on|my] {weekday} morning ${free} for {thing}`,
  ],
  'Create an appointment called {thing} {weekday} from 13:00 to 17:00': [
    `${keep} [on|my] {weekday} afternoon ${free} for {thing}`,
  ],
  'Create an appointment called {thing} {startDay} from 9:00 to 12:00': [
    `${keep} the [whole] morning [[of] {startDay}] ${free} for {thing}`,
  ],
  'Create an appointment called {thing} {startDay} from 13:00 to 17:00': [
    `${keep} the [whole] afternoon [[of] {startDay}] ${free} for {thing}`,
  ],
  'Create an appointment called {thing} {startDay} from 9:00 to 17:00': [
    `${keep} the [whole|entire|full] day [[of] {startDay}] ${free} for {thing}`,
  ],
  'Create an appointment called {thing} {startDay} for {length}': [
    `(${putIn}|book|${keep}) {length} [in] [{diary}] {startDay} for [the] {thing}`,
    `(${putIn}|book|${keep}) {length} for [the] {thing} {startDay}`,
    '(put|set|leave|keep) [aside] {length} [aside] {startDay} for [the] {thing}',
  ],
  'Create an appointment called {thing} on {exactDay} {startTime}': [
    `(book|${keep}) [on] {exactDay} [{startTime}] ${free} for [the|my] {thing}`,
    `(${putIn}|${keep}) {exactDay} [{startTime}] {diary} for [the|my] {thing}`,
    `${putIn} {thing} in (for|on) {exactDay}, [{startTime}]`,
  ],
  'Create an appointment called {thing} {start}': [`(book|${keep}) {start} ${free} for [the|my] {thing}`],
  'Create an appointment called Blocked {weekday} from 9:00 to 12:00': [`${keep} [on|my] {weekday} morning ${free}`],
  'Create an appointment called Blocked {weekday} from 13:00 to 17:00': [`${keep} [on|my] {weekday} afternoon ${free}`],
  'Create an appointment called Blocked on {exactDay} {startTime}': [`${keep} [on] {exactDay} [{startTime}] ${free}`],
  'Create an appointment called Blocked {start}': [`${keep} {start} ${free}`],
  'Create a visit to {customer} {start} for {length}': [
    `{must} be (in|at) {customer} {start}, ${keep} it [out] for {length}`,
  ],
  'Create an appointment called {task} for {length}': [`[{must}] {task}, ${keep} [it] [out] {length} [for it]`],

  // Other entries in the diary
  'Create an appointment, {privateEvent} {wordsWithDay}': ['{privateEvent} {wordsWithDay}'],
  'Create an appointment, {privateEvent} {wordsWithTime}': ['{privateEvent} {wordsWithTime}'],
  'Create an appointment called {thing} {startTime} {startDay}': [`${putIn} {thing} in {startTime} {startDay}`],
  'Create an appointment, {plan} {start}': [
    `${putIn} [a|an|the|my] {plan} {diary} {start}`,
    `${putIn} [me] (in|down) [for] [a|an|the|my] {plan} {start}`,
    `${putIn} {plan} {start}`,
  ],
  'Create an appointment {start}': [`${putIn} (it|that) {diary} {start}`],
  'Create an appointment, {wordsWithDay}': [`{wordsWithDay}, ${putItIn}`],
  'Create an appointment, {person} {dayAndTime} {text}': ['[do|see|meet] {person} {dayAndTime} [{text}].'],
  'Create a {gatheringType} {preposition} {wordsWithTime}': ['[a] {gatheringType} {preposition} {wordsWithTime}.'],
};
