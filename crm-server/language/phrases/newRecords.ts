/*
 * Rewrites the many ways of announcing a new record into a few standard requests. Each key is the
 * standard wording, and the phrases below it are what users say; the slots in braces carry the
 * user's own words from the phrase into the key, so a slot named in a key has to occur in each of
 * its phrases. `{thing}` and `{thing2}` keep a name and a place apart, even when the place is said
 * first.
 */
import type { Phrases } from './phrases.ts';

/**
 * Needs a pronoun, so the name must come from elsewhere in the phrase. Where nothing precedes it,
 * as in "log that as a new {saleType}", the key says "for them" instead.
 */
const addThem = '(add|put|save|enter|log|record|set) (him|her|them|it|that|this) [in|down|up]';
/**
 * Only "new" and "account" or "company" are required here. Neither word tells the type of
 * customer, so the phrases add `theyAre`.
 */
const newAccount = '[create|add|set up|open] [a|an] new (account|company) [called|named]';
/**
 * The type must follow directly, as in "it's a {customerType}", with or without a place after it.
 */
const theyAre = "(it's|they're) (a|an)";
/**
 * Covers "add Una to my contacts" as well as "save Una as a new contact". The outer parentheses
 * hold both endings together after `{thing}`.
 */
const toContacts = '((to|into) [my|the] contacts|as [a] [new] contact)';

/** New leads, deals, contacts and customers, unless `toNewRecord` finds all their details. */
export const newRecords: Phrases = {
  'Create a new {customerType} {thing} in {thing2}': [
    `(there's|i found|we have|i have) a new (place|company|crowd|outfit|customer|business) in {thing2}, [called] {thing}, ${addThem} as (a|an) [new] {customerType}`,
    `${newAccount} {thing}, ${theyAre} {customerType} in {thing2}`,
    '[create|add] [a] new {customerType} in {thing2}: {thing}',
  ],
  'Create a new {customerType} {thing}': [`${newAccount} {thing}, ${theyAre} {customerType}`],
  'Create a new {customerType} …': [
    '[create|add|open] [a|an] [new] (account|company) (for|as) (a|an) [new] {customerType} [called|named] …',
  ],
  // New companies have no contact yet
  'Create a new {companyType} {thing}, {text}': [
    '[create|add|set up] [a|an] new {companyType} {thing}, [the|main|their] contact [there] [is] {text}',
  ],
  'Create a new {saleType} for them …': [`${addThem} as (a|an) [new] {saleType} […]`],
  'Create a new {newType}, {text}': [`{text}, ${addThem} as (a|an) [new] {newType}`],
  'Create a new {saleType} {text}': [`there's (a|an) [new] {saleType} {text}, ${addThem}`],
  'Create a new contact {name}, {job}': ['(add|save) [(their|the)] {job} {name}'],
  'Create a new contact {thing}': [`(add|save|put) {thing} ${toContacts}`],
  'Create a new contact {thing}, …': [`(add|save|put) {thing} ${toContacts}: …`],
  'Create a new contact …': ['contact: …'],
  'Create a new {newType} {thing} …': [
    '(save|put|enter|register|stick|set up) [in] {thing} [down] as (a|an) [new] {newType} […]',
  ],

  'Create a new {saleType} …, {exactAmount}': ['(open|start|create|add) [up] a [new] {exactAmount} {saleType} …'],
  'Create a new deal there, {wantedGoods}, {exactAmount}': [
    "(they|he|she|they're|he's|she's) (need|needs|want|wants|would like|looking for|after) {wantedGoods}, [for|at|worth|budget] [about|around|roughly] {exactAmount}",
  ],
  'Add one called {customer} for {exactAmount}': [
    '(add|create|make|put in) (one|another) [one], {customer}, [for|at|worth] {exactAmount}',
  ],
  'Add another called {customer} for {exactAmount}': ['another one, {customer}, [for|at] {exactAmount}'],

  'Create a new {newType} …': [
    "(i need|we need|i've|we've|i got|we got|i've got|we've got|there's|i think we have) (a|an) new {newType}, […]",
    '(open|start|register|record|enter) (a|an|another) [new] {newType}, […]',
    '(no|sorry|actually), i (mean|meant) (a|an) [new] {newType} …',
    '[i think] (there might be|there could be|we may have|we might have) (a|an) [new] {newType}, […]',
  ],
};
