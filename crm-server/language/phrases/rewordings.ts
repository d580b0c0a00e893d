import type { Phrases } from './phrases.ts';

/** Roundabout sentences, and shorter ones for them, which other phrases then understand. */
export const rewordings: Phrases = {
  'create a {urgency} priority task {text}': ['{urgency} priority (task|to-do|reminder), {text}'],
  'create a high priority task {text}': ['urgent (task|to-do|reminder), {text}'],
  'create a task {text} due {day}': ["{newTask}, {text}, (it's due|the due date is) {day}"],

  'log a {callOrVisit} {text}': ['log {callOrVisit} {text}'],
  'create a {dated} {text}': ['(create|add|schedule|book|plan|arrange|set up) {dated} {text}'],
  '{text} {day}': ['{text} {day} (instead of|rather than|not) {exactDay}'],
  'no {text}': ['(no|sorry|actually), (wait|hang on|hold on), {text}'],
  'no {exactDay}': ['(hang on|hold on), {exactDay}'],

  // New companies
  'new {companyType} called {thing} in {town} {details}': [
    '{creating} {companyType} in {town} (called|named) {thing}, [{details}]',
    "{creating} {companyType} [called|named|for] {thing}, (it's|they're|its) [based|located] in {town}, [{details}]",
  ],
  'change the location to {town}': ["(it's|they're) [a {companyType}] in {town}"],
  'new {companyType} {thing} in {town}': [
    '(add|save|put|set up|enter) {thing} in {town} as a [new] {companyType}',
    '(add|save|put|set up|enter) {thing} as a [new] {companyType} in {town}',
  ],
  'create a {saleType} for {text}': ['make a [new] {saleType} out of {text}'],
  'create a task {day} to {text}': ['(put|stick|pop|add|set) {aTask} (in|down) {day} to {text}'],
  'new {companyType} {text}': [
    "{creating} {companyType}, (it's|they're|its) [called|named] {text}",
    '{creating} (account|company) for a [new] {companyType} [called|named] {text}',
  ],

  'new {companyType} {firm} in {word}, {county} {phone}': [
    '{creating} {companyType}, {firm} [in] {word} {county} [{phone}]',
  ],
  'new {companyType} {firm} in {town} {details}': ['{creating} {companyType}, {firm}, {town}, [{details}]'],
  'new contact {word} {word2} at {thing}, {text}': [
    '{creating} contact (for|at|in|with) {thing}, first name {word}, (last name|surname|second name) {word2}, [{text}]',
  ],
  'new contact {word} {word2} {text}': [
    '{creating} contact, first name {word} (last name|surname) {word2}, {text}',
    '{creating} contact, {word} {text}, (surname|last name) {word2}',
  ],
  'new contact {text} at {thing}, {job}': ['new contact {text} company {thing} job title {job}'],
  'create a new {saleType} {text}': ["there's a [new] {saleType} {text}, {logIt}"],
  'new {saleType} for {thing} called {thing2}, {text}': [
    '{creating} {saleType} (for|with) {thing} name {thing2}, (value|amount|budget|worth) {text}',
  ],

  "i'm meeting {text} {dayAndTime}": [
    "{dayAndTime}, (i'm|i am|we're|we are) (meeting|seeing|visiting) {text}, (book it|{addIt} [{diary}])",
    "{dayAndTime}, (i'm|i am|we're|we are) (meeting|seeing|visiting) {text}",
  ],
  'create another task to {choreOrCall}': ['another (task|to-do|reminder), [to] {choreOrCall}'],
  'remind me to {choreOrCall}': [
    '{must} {choreOrCall}, (put|add|stick|throw|pop) (it|that) {onMyList}',
    '{must} {choreOrCall}, ({addIt} as|make (it|that)) a (task|reminder|to-do)',
  ],
  'remind me to {text}': ['{must} {text}, ({addIt} as|make (it|that)) a (task|reminder|to-do)'],

  // Excuses and reasons before a request
  '{question} {day}': [
    '(i|we) (need to|have to|must|might) (leave|go|finish|be (off|away|home)) [early] [{time}] [{day}], {question}',
  ],
  'remind me to {choreOrCall} when {we} {text}': ['remind me when {we} {text} to {choreOrCall}'],
  '{question}': ['remind me, {question}', 'i (need|want) to know {question}'],
  '{contacting}': ["(he's|she's|they're|he|she|they|no) [not|isn't|didn't|hasn't|is] {excuse}, {contacting}"],
  '{channelVerb} {pronoun} {text}': [
    '{channelVerb} {pronoun} instead {text}',
    // But "don't call her" only refuses.
    "[no|actually|wait], don't, {channelVerb} {pronoun} instead {text}",
  ],
  'cancel {my} {plainMeeting} with {name}': [
    "{name} (is|has|had|can't|won't) {text}, cancel {my} {plainMeeting} [with (him|her|them)]",
  ],
  'mark {text}': ["(that's|it's) (sent|sorted|ordered|paid|finished|booked|fixed), mark {text}"],
  'move {item} to {moment}': ['(can|could) {item} be moved to {moment}'],
  'we lost {text}': ["(i'm|we're) after losing {text}", '{have} (unfortunately|sadly) lost {text}'],
};
