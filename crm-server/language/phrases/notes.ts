import type { Phrases } from './phrases.ts';

/** Notes about customers and records. */
export const notes: Phrases = {
  'Remind me to …': ['(make a note|note down) [for me] that (i|we) (need to|have to|must|should) …'],
  'Add a note for {typedRecord} of {customer}: {text}': [
    '{addNote} (for|to|on|about|in|against) {typedRecord} (for|at|with|in|of|from) {customer}, (that|saying) {text}',
    '{addNote} (for|to|on|about|in|against) {typedRecord} (for|at|with|in|of|from) {customer}: {text}',
    '(write|note|jot|put|take) [down] (for|on|about|against) {typedRecord} (for|at|with|in|of|from) {customer} that {text}',
  ],
  'Add a note for {typedRecord}: {text}': [
    '(write|note|jot|put|take) [down] (for|on|about|against) {typedRecord} that {text}',
    '(add|put|make) a note (that|saying) {text} (to|on|for|in) {typedRecord}',
  ],
  'Add a note for {typedRecord}: {remark}': [
    '{addNote} (for|to|on|about|in|against) {typedRecord} [that|saying], {remark}',
  ],
  "Add a note for {exactDay}'s {type}: {text}": ["note (for|on|about) {exactDay}'s {type}, {text}"],
  'Add a note for {record}: {clause}': ['{addNote} (for|to|on|about) {record} {clause}'],
  'Add a note for {record}: {text}': ['{addNote} (for|to|on|about) {record}: [that] {text}', 'add to {record}: {text}'],
  'Add a note for {customer}: {text}': [
    '{addNote} (for|to|on|about) {customer}, (that|saying) {text}',
    '{addNote} (for|to|on|about) {customer}: {text}',
    '[quick|short] note (for|on|about) {customer}: {text}',
    "add to {customer}'s notes, [that] {text}",
    'for the (file|record) (on|of) {customer}: {text}',
    "(add|put|write) {text} (to|in|on) {customer}'s notes",
    '(for|on|about) {customer}, (write|note|jot|put) down that {text}',
    '(write|note|jot|put|take) down (for|on|about) {customer} that {text}',
    '[just] [out of|back from|left|met|saw|visited|was at|i visited|i met] {customer}: {text}, {noteIt}',
  ],
  'Add a note for {customer}: {clause}': ['{addNote} (for|to|on|about) {customer} {clause}'],
  'Add a note for {customer}: {statement}': ['{customer} {statement}, {noteIt}'],
  'Add a note for {name}: {name} {absence}': ['note: {name} {absence}'],
  'Add a note that {text}': [
    '(put|write|add) in (the|his|her|their) (comments|notes|description) [that] {text}',
    '(put|write|add|pop|stick) {text} (in|into|to|on) (the|his|her|their) (comments|notes|description)',
    '(take|leave|make|write) a [quick] note that {text}',
  ],
  'Add a note: {text}': ['{text}, {noteIt}', '{noteIt}, {text}', 'note to self, {text}'],
  'Add a note that {sentence}': ['add that {sentence}'],
  'Add a note that {news}': ['add that {news}'],
  'Note that {text}': [
    '(remember|bear in mind|keep in mind|(jot|write|put|stick|pop|get|take) down|log|record) that {text}',
    'note (down that|that) {text}',
  ],
  'Note that {somebodyOrThing} {statement}': ['(note|remember) {somebodyOrThing} {statement}'],
  'Add a note: {sentence}': ['note {sentence}'],
  'Add a note: {remark}': ['{addNote}, [there], {remark}'],
  'Add a note': ['{addNote}'],
};

/** Statements about customers, which become notes if they can't be anything else. */
export const facts: Phrases = {
  'Add a note for {person}: {person} {opinion} {text}': ['{person} [has|have|just] {opinion} {text}.'],
  'Add a note for {person}: {person} {fact}': ['{person} {fact}.'],
  'Add a note that {heOrShe} {habit}': ['{heOrShe} {habit}.'],
  'Add a note that they {habit}': ['they {habit}.'],
};
