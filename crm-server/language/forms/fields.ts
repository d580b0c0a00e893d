import type { Forms } from './form.ts';

/** Questions about a field of one record. */
export const fieldForms: Forms = {
  'Get Fields': [
    '[{ask}|<ask: what|who|when|where> {is}] {his} {field}',
    "[{ask}|<ask: what|who|when> {is}] {object} 's {field}",
    '[{ask}|<ask: what|who|when> {is}] [the] {record} {field}',
    '[{ask}|<ask: what|who|when> {is}] [the] {field} (of|for|on) {object}',
    '[{ask}|<ask: what|who|when> {is}] the {field}',
    '<ask: has|does> {object} (got|have) [a|an] {addressField}',
    '(i need|<ask: do|have> (you|we|i) (have|got)) [the|a|an] {addressField} (of|for) ({object}|{him})',
    "(i need|<ask: do|have> (you|we|i) (have|got)) ({his}|{object} 's) {addressField}",
    '<ask: what|which> {field} {is} ({object}|{he}) [in|at|for]',
    '<ask: <field=StartDate: when|what time>> {is} {object}',
    '<ask: <field=CloseDate: when>> (does|will) {object} close',
    "<ask: <field=CloseDate: when>> 's {object} (closing|due to close)",
    "<ask: <field=DueDate: when>> 's {object} due",
    '<ask: <field=Owner: who>> (owns|manages|looks after) {object}',
    "<ask: <field=Amount: how much>> 's {object} [worth]",
    "<ask: what> 's {object} <field=Amount: worth>",
    '<ask: <field=Location: where>> {is} ({object}|{he}) [located|based]',
    '<ask: <field=Contact: who>> {is} {object} (with|for)',
    '<ask: <field=Contact: who>> am i (meeting|seeing|visiting) <type=appointments: <next: next>>',
    '<ask: <field=Status: is>> {object} (done|finished|completed|open|won|lost)',
    '<ask: is|are> ({object}|{he}) [a|in|at] {fieldOfValue} [stage|priority]',
    '<ask: what> {is} {object} <field=Subject: about>',
    '<ask: <field=Location: where>> am i (going|off to) <type=appointments: <next: next>>',
    '<ask: how many> <field=Employees: people|employees> (does|do) ({he}|{object}) (have|employ)',
    '<ask: what does> ({he}|{record}) <field=JobTitle: do>',
    '<ask: <field=Account: where>> does ({he}|{object}) work',
  ],
};
