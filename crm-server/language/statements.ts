/** Words that make an utterance a question or a request, wherever they are: "I have which appointments on Tuesday". */
const requestWords =
  'what|which|who|whom|whose|when|where|why|how|any(?:thing|one|body)?|show|list|find|search|display|tell me|give me|let me (?:see|know)|' +
  "want(?:ed)? (?:to|the|my|all|a list)|need (?:to (?:see|know|find)|the|my|all|a list)|like to|would like|['’]d (?:like|love)|looking|wonder(?:ing)?|interested|after|curious|" +
  '(?:i|we)(?: really| just)? (?:mean|meant|said|want|need|wanted)|remind|please|(?:can|could|would|will) you|neither';

const pronoun = '(?:i|we|you|he|she|it|they|there|this|that|everything|everyone|nobody|somebody|someone)';
const auxiliary =
  "(?:is|are|was|were|am|has|have|had|will|would|can|could|must|should|did|does|do)(?:n['’]?t| not)?|ca(?:n['’]?t|nnot)|won['’]?t";
const pronounVerbs = 'lost|sold|won';
export const pastVerbs =
  'accepted|agreed|answered|asked|bought|came|cancell?ed|canceled|complained|decided|died|forgot|found|gave|got|hung up|left|liked|loved|married|missed|moved|ordered|paid|phoned|quit|rang|refused|rejected|resigned|retired|said|signed|spoke|talked|thinks?|told|took|wants?|wanted|went|wrote';

/** Words that begin a search, as in "deals we won" or "customers that are in Cork". */
const listed =
  '(?:accounts|clients|companies|customers|contacts|people|deals|opportunities|leads|tasks|to-?dos|meetings|appointments|visits|calls|reports|prospects|ones|those|only|just|all|and|or|not|no|yes|next|last)';

const isolated = (pattern: string) => `(?:${pattern})(?![\\p{L}\\p{N}'’])`;

const courtesy =
  '(?:oh|ah|well|thanks|thank you|ta|cheers|ok(?:ay)?|so|sure|sorry|hi|hey|hello|great|yeah|but|because|actually)(?:[\\s,.!]+|$)';
/** Matches the beginning of "they're closed" or "we lost it". */
const pronounClause = `${pronoun}(?:['’](?:s|m|re|ve|ll|d)(?![\\p{L}])|(?: (?:just|never|already|really|still))* ${isolated(`${auxiliary}|${pastVerbs}|${pronounVerbs}`)})`;
/** Matches the beginning of "the traffic is terrible". */
const nounClause = `(?!${isolated(`${auxiliary}|${listed}`)})[\\p{L}\\p{N}’'.&-]+(?: (?!${isolated(listed)}|(?:that|who|which) )[\\p{L}\\p{N}’'.&-]+){0,4}? ${isolated(`${auxiliary}|${pastVerbs}`)}`;

/** Matches statements such as "the traffic is terrible", "Una rang" or "thanks!". They ask for nothing. */
export const statementPattern = new RegExp(
  `^(?!.*(?:\\?|(?<![\\p{L}\\p{N}])(?:${requestWords})(?![\\p{L}\\p{N}])))(?:${courtesy})*` +
    `(?:$|(?:${pronounClause}|${nounClause})(?:\\s+\\S|(?<=\\s(?:${pastVerbs}))[.!]*$))`,
  'iu',
);

const searchBeginning = `what|which|who|whom|whose|when|where|why|how|show|find|list|search|look|any|anything|anyone|give|tell|open|get|do|does|did|is|are|am|have|has|can|could|would|will|(?:i|we) (?:want|need|would like)|(?:(?:the|my|our|all|new|open|lost|won|overdue|next|last) )*${listed}`;
const wish =
  '(?:log|save|note|record|book|add|open|create|make|start|put|cancel|mark) (?:it|that|this|them|him|her|the (?:call|visit|meeting)|an? \\p{L}+|my .{3,20})(?: (?:down|in|up))?(?: for (?:me|him|her|them))?(?: please| thanks)*';

const hasWords = (count: number) => `(?=(?:\\S+\\s+){${count}})`;
/** Matches "he wants a demo" and "I need to ring Pat" anywhere but in "customers I haven't seen". */
const laterClause = `(?=.*(?<![\\p{L}\\p{N}’'])(?<!(?<![\\p{L}\\p{N}])(?:${listed}|that|if) )(?:${pronounClause}|(?:i|we) (?:need|have) to (?!see|know|find)))`;

/**
 * Matches long texts such as "met Una at the fair, she wants a demo" or "the visit went well, log it". Even if the
 * service doesn't understand the request in them, they aren't questions, and must not be answered with a search.
 */
export const remarkPattern = new RegExp(
  `^(?!.*\\?)(?!(?:${courtesy})*(?:${searchBeginning})(?![\\p{L}\\p{N}]))(?!.*(?<![\\p{L}\\p{N}])(?:what|which|who|whose|whoever|when|where|how|any)(?![\\p{L}\\p{N}]))` +
    `(?:${hasWords(8)}${laterClause}|${hasWords(5)}.*(?<![\\p{L}\\p{N}])(?:${wish})[\\s.!]*$|` +
    `(?:${courtesy})*let['’]?s (?!see|look|find|go|check)|(?:\\S+ ){1,3}(?:asked|told|wants|wanted) (?:me|us) )`,
  'iu',
);
