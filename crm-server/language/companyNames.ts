/** Words after the name of a new company, such as its town, phone number or type. */
const detailWords =
  'in|from|near|at|on|with|by|to|over|out|based|located|(?:phone|mobile|tel|telephone|office|number|no)(?= (?:\\p{L}+ ){0,2}[+\\d])|call|ring|e-?mail|website|web|contact|type|industry|budget|worth|' +
  "and (?:he|she|they|it|the|their|add|put|note|remind|ring|call|book|create|set)|(?:he|she|they|it|who|that|which|we|i)(?:['’]\\p{L}+)?|wants?|needs?|is|are|was|were|does|do|will|can|has|have|looking|because|please|thanks|for|as|(?:an? |the )?(?:customer|prospect|client)";

/**
 * Matches the name of a new company, which can consist of any words, as in "new customer galway cheese company" or "new
 * account city fish limerick, they're a prospect".
 */
export const companyNames =
  "(?<=^(?:(?:please|can you|could you|i have|i[’']ve|we have|we[’']ve|got|i|we|just|and|add|create|open|save|enter|set up|put in|make|log|an?|another|new) )*" +
  '(?<=\\b(?:new|add|create|open|save|enter|set up|put in|make)\\b.*)(?:customer|client|prospect|account|company)[:,]? (?:called |named |for )?)' +
  `(?!(?:${detailWords}|called|named|there|him|her|them|it|my|our|his|their|an?|record|manager|report)(?![\\p{L}\\p{N}]))` +
  `\\p{L}[\\p{L}\\p{N}’'&.-]*(?: (?!(?:${detailWords})(?![\\p{L}\\p{N}])|[+\\d])[\\p{L}\\p{N}&](?:[\\p{L}\\p{N}’'&.-]*[\\p{L}\\p{N}])?)*`;
