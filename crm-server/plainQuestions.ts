const roles =
  '(?:\\p{L}+ ){0,2}(?:manager|buyer|director|engineer|owner|supervisor|chef|accountant|foreman)|head of \\p{L}+';
const stages = 'proposal|negotiation|qualification|site survey';
const unfinished = 'to do|to finish|outstanding|pending|left to do|to be done';
const have = "(?:['’]?s| is| (?:do|have) (?:i|we)(?: (?:still )?(?:have|got))?)?(?: still)?";

/** Matches greetings and remarks before a question, as in "morning, who am I seeing first today". */
const greeting =
  /^(?:(?:good )?(?:morning|afternoon|evening)|mov(?:e|ing) on|anyway|hi|hiya|hey|hello|howya|listen|look|quick (?:one|question)|sorry|thanks|thank you|cheers|great|grand|perfect|lovely|brilliant|super|sound|ah|oh)(?: there| again| a lot)?[\s,.!:–-]+(?=(?:what|when|who|where|which|how|do|does|did|is|are|am|any|anything|have|has)(?:['’]?s)?\b)/iu;

/** Matches the words before the source of leads, as in "leads off the website". */
const sourceWords =
  /(?<=\bleads?\b.* )(?:out of|off|via|through) (?:the |our )?(?=web|trade|fair|show|partner|campaign|referral)/iu;

/** Questions that don't name a type, or name it in an unusual place, and how to begin them instead. */
const rewrites: readonly (readonly [RegExp, string])[] = [
  [/^(?:and )?(?:is there )?anything else (overdue|due\b[^?]*?)(?=[\s?.!]*$)/iu, 'tasks $1'],
  [/^who (?:was|is|got|has been) invited(?=[\s?.!]*$)/iu, 'who is coming'],
  [
    /^who(?:['’]ll| will| am)? (?:i |we )?(?:be )?(?:talking|speaking|talk|speak) (?:to|with)(?: there)?(?=[\s?.!]*$)/iu,
    'who am I meeting',
  ],
  [/^what (?:do|did) (?:i|we) (?:know|have) (?:about|on) (him|her|them)(?=[\s?.!]*$)/iu, 'notes for $1'],
  // "Is Ronan Kerrigan still the manager"
  [
    new RegExp(
      `^(?:is|isn['’]?t) (?!(?:he|she|it|that|this|there|the|my|our|who)\\b)(\\p{L}[\\p{L}’'-]* \\p{L}[\\p{L}’'-]*) (?:still |now |not )*(?:the |an? )?(?:${roles})(?: (?:at|in|of|with) [^?]+?)?(?=[\\s?.!]*$)`,
      'iu',
    ),
    "what's $1's job title",
  ],
  // "I can't find the number for Kinsale Smokehouse"
  [
    /^i (?:can['’]?t|cannot|couldn['’]?t) find (?=(?:the|his|her|their) (?:\p{L}+ )?(?:number|e-?mail|address|phone|mobile)\b)/iu,
    "what's ",
  ],
  [/^(?:and )?with who(?:m)? (?:was|is) (the (?:first|second|third|last|next) one)(?=[\s?.!]*$)/iu, 'who was $1 with'],
  [
    /^what(?:['’]?s| is| was) the last (?:thing|note) (?:that )?(?:i|we) (?:noted|wrote|made|put)(?: down)? (?:about|on|for) (?=\p{L})/iu,
    'last note for ',
  ],
  // "How's January looking"
  [
    /^how(?:['’]?s| is| does) (january|february|march|april|may|june|july|august|september|october|november|december)(?: looking| look)?(?=[\s?.!]*$)/iu,
    "what's on in $1",
  ],
  [/^(?:and )?any(?: ones)?(?: that| which)? (?=(?:i|we) have(?:n['’]?t| not) )/iu, 'the ones '],
  // "Do I have anything for Ballymore today"
  [
    /^((?:do i have|have i(?: got)?|have we(?: got)?|do we have|is there)) anything(?: on| planned| booked)? for (?=[^?]+ (?:today|tomorrow|this \p{L}+|next \p{L}+|\p{L}+day)[\s?.!]*$)(?!(?:today|tomorrow|this|next|me|us|\p{L}+day)\b)/iu,
    '$1 anything with ',
  ],
  [/^did (?:i|we) (?:already )?(?:do|finish|complete) (it|that)(?: yet| already)?(?=[\s?.!]*$)/iu, 'is $1 done'],
  [/^where (?:(?:['’]?s|is) (he|she)|(he|she) is)(?=[\s?.!]*$)/iu, 'where is $1$2 based'],
  [/^(where|who|what|when) (he|she|it|they) (is|are|was)(?=[\s?.!]*$)/iu, '$1 $3 $2'],
  // "What time is the boning hall thing at"
  [
    /^(when|what time|where|who|how long)((?:['’]?s| is| was)) (the|my|our) ([^?,]{3,40}?) thing(?: at| on| with)?(?=[\s?.!]*$| (?:today|tomorrow|on|next)\b)/iu,
    '$1$2 $3 $4 meeting',
  ],
  // "What's closing soon"
  [
    /^((?:what(?:['’]?s)?|which|any|show|list)\b.*\b(?:clos(?:e|es|ing))) (?:soon|shortly)(?=[\s?.!]*$)/iu,
    '$1 in the next 30 days',
  ],
  // "How much do we have in the pipeline with Lough Derg"
  [
    /^how much (?:(?:do|have) (?:i|we)(?: (?:have|got))? |is )(?:in|on) (?:the|my|our) pipeline (?=(?:with|for|at) \p{L})/iu,
    'how much are my open deals ',
  ],
  // "My pipeline in Cork" isn't the one of the home page.
  [
    /^((?:(?:show|what|what['’]?s|how|is|me) )*)(?:my|our|the) pipeline (?=(?:in|with|at) (?!(?:january|february|march|april|may|june|july|august|september|october|november|december|the|q\d|20\d\d)\b)\p{L})/iu,
    '$1my open deals ',
  ],
  [
    /^(?:and )?who(?:['’]s got| has(?: got)?) the (biggest|smallest|largest|highest|lowest) (?:budget|amount|value|deal|order)(?=[\s?.!]*$)/iu,
    'the $1 one',
  ],
  [
    /^what(?:['’]?s| is| was) the last thing (?:that )?(?:we|i) (?:talked|spoke|chatted)(?: to (?:him|her|them))? about(?=[\s?.!]*$)/iu,
    'when did we last talk',
  ],
  // "What did we quote him"
  [/^(?:and )?what (?:did|have) (?:we|i) (?:quoted?|offer(?:ed)?) (?=\p{L})/iu, 'deals with '],
  [/^how far(?: away)? is (it|that)(?: from here)?(?=[\s?.!]*$)/iu, 'directions'],
  // "What's today's first meeting"
  [
    /^((?:what|when|where|who)(?:['’]?s| is)) (today|tomorrow|\p{L}+day)['’]s (first|last) (meeting|appointment|visit|call)(?: with)?(?=[\s?.!]*$)/iu,
    '$1 my $3 $4 $2',
  ],
  [
    /^(?:and )?what else(?:['’]?s| is| do i have| have i)(?: on)? (?=(?:on )?(?:that|the same) day\b)/iu,
    'what do i have ',
  ],
  // "The boss", after a call to a company
  [
    /^(?:and |no,? |no |who(?:['’]?s| is) )*(?:the|her|his|their) boss(?: there)?(?=[\s?.!]*$)/iu,
    'who is the managing director',
  ],
  ...Object.entries({ he: 'his', she: 'her' }).map(
    ([pronoun, owner]) =>
      [
        new RegExp(`^is ${pronoun} (?:still )?(?:the |an? )?(?:${roles}|boss)(?: there)?(?=[\\s?.!]*$)`, 'iu'),
        `what's ${owner} job title`,
      ] as const,
  ),
  // "What did we last sell them"
  [
    /^(?:and )?what did (?:we|i) (?:last sell|sell) (them|him|her)(?: last)?(?=[\s?.!]*$)/iu,
    'the last deal we won with $1',
  ],
  [
    /^(?:(?:show|find|list)(?: me)? )?(?:everyone|everybody|anyone|anybody|people) (?=(?:called|named) )/iu,
    'contacts ',
  ],
  [/^(?:and )?who(?:['’]?s| is) there(?=[\s?.!]*$)/iu, 'who works there'],
  [/^who (?:organi[sz]ed|set up|created|booked|arranged) (?:it|that|this)(?=[\s?.!]*$)/iu, 'who is the owner'],
  ...['two', 'three', 'four', 'five', 'six', 'seven', 'eight', 'nine', 'ten'].map(
    (number, index) =>
      [
        new RegExp(`^(?:(?:and|show me|just|only|the) )*top ${number}(?=[\\s?.!]*$)`, 'iu'),
        `the top ${index + 2}`,
      ] as const,
  ),
  [
    /^how (?:sure|certain|confident|likely) (?:are we|am i|is (?:it|that))(?: to (?:win|get) (?:it|that|this))?(?=[\s?.!]*$)/iu,
    "what's the win probability",
  ],
  [/^what(?:['’]?s| is) (?:up )?first(?: today| this morning)?(?=[\s?.!]*$)/iu, 'What is my next appointment'],
  // "Tell me when the pier deal closes"
  [/^(?:tell me |and )?when (the [^?,]{3,50}?) closes(?=[\s?.!]*$)/iu, 'when does $1 close'],
  [/^is (?:it|that) (?:before|after) (?!(?:that|this|it)\b)\p{L}[^?,]{2,30}(?=[\s?.!]*$)/iu, 'when is it'],
  [
    /^who (?:called|rang|phoned)(?: me| us)?(?: up)? (?=(?:today|yesterday|this \p{L}+|on \p{L}+day|last \p{L}+)[\s?.!]*$)/iu,
    'call reports ',
  ],
  // "Only the ones not qualified yet", "which ones aren't qualified"
  [
    /^((?:only |just |show |me )*(?:which|the) ones?(?: that| which)?(?: are| is)?) ?(?:not|n['’]?t) (?:yet )?qualified(?: yet)?(?=[\s?.!]*$)/iu,
    '$1 unqualified',
  ],
  // "Any new leads". With a period, they are those of that time.
  [
    /^((?:(?:show|list|find|give|me|any|the|what|have i|have we|are there|do i have|got) )*)new (?=leads\b)(?!.*\b(?:today|yesterday|since|this|last|next|in|on)\b)/iu,
    '$1latest ',
  ],
  [
    /^who(?:['’]?s| is| do i have| have i| am i (?:seeing|meeting|visiting))(?: up| on| my)? first(?: one)?(?= (?:today|tomorrow|on|thing)\b|[\s?.!]*$)/iu,
    'What is my next appointment',
  ],
  // "What should I do first today", "did I finish everything yesterday"
  [
    /^what (?:should|do|must|can) (?:i|we) (?:do|start with|tackle) first(?=[\s?.!]*$| (?:today|tomorrow)\b)/iu,
    'tasks due',
  ],
  [/^(?:did|have) (?:i|we) (?:finish|complete|do|done)(?:e?d)? (?:everything|all my tasks)\b/iu, 'open tasks due'],
  [/^(?:brief|fill|update) me (?:in )?(?:on|about) /iu, 'show me '],
  // "Is the service plan for Ballymore still in survey"
  [
    /^is (the [^?,]{3,60}?) (?:still |already |now )*(?:in|at) (?:the )?(?:qualification|(?:site )?survey|proposal|negotiation)s?(?: stage)?(?: yet| now)?(?=[\s?.!]*$)/iu,
    'what stage is $1 at',
  ],
  // "Show me what I wrote about Dunmore"
  [
    /^(?:(?:show|tell|find)(?: me)? )?what (?:i|we) (?:wrote|noted|put)(?: down)? (?:about|on|for) (?=\p{L})/iu,
    'notes for ',
  ],
  [/^how (?:am i|are we|have i been|did (?:i|we)) do(?:ing)?(?= (?:this|last|so far) )/iu, 'deals we won'],
  // "How are my sales this quarter"
  [
    /^(?:how (?:are|were|did|is) |what (?:are|were) |show(?: me)? )?(?:my|our|the) sales(?: (?:do|doing|going|looking|like|look))*(?=[\s?.!]*$| (?:this|last|in|for|so far|since)\b)/iu,
    'deals we won',
  ],
  [/^what (?:have|did) (?:i|we) promised? (?=\p{L})/iu, 'open tasks for '],
  // "When did we last win a deal in Galway"
  [
    /^when did (?:i|we) last (win|lose|close|sell) (?:an? |any )?(?:deals?|opportunity|anything) /iu,
    'the last deal we $1 ',
  ],
  // "Which of my deals close this month"
  [
    /^(?:which|what)(?: ones?)? of (my|our|the) ((?:(?:open|hot|warm|overdue|new) )?(?:deals|opportunities|leads|tasks|customers|accounts|prospects|contacts|meetings|appointments|visits))(?: that| which)? (?=\S)/iu,
    '$1 $2 that ',
  ],
  // "Who have I to ring today" asks for planned calls. The answer also mentions the day's tasks.
  [
    /^(?:do i (?:have|need) to (?:ring|call|phone) (?:any|some)(?:one|body)(?: back)?|(?:who|any(?:one|body))(?: else)? (?:do|have|must|should) (?:i|we)(?: (?:have|need|got|still))*(?: to)? (?:ring|call|phone)(?: back)?|(?:what|which|any) calls(?: (?:do|have) (?:i|we)(?: (?:have|need|got|still))*)? to make)(?=[\s?.!]*$| (?:today|tomorrow|this|next|on|before|by)\b)/iu,
    'calls to make',
  ],
  [
    /^(?:take|bring|navigate) me (?:there|to (?:it|them|him|her))(?=[\s?.!]*$)|^(?:navigate|directions) there(?=[\s?.!]*$)/iu,
    'directions to them',
  ],
  // "Who looks after quality at Ballymore"
  [
    /^who(?:['’]?s| is)? (?:looks after|looking after|(?:is )?in charge of|runs|manages|handles|(?:is )?responsible for|does) (?:the )?(quality|maintenance|warehouse|purchasing|buying|finance|production|plant|operations|logistics|sales|engineering|bakery|mill)(?= (?:at|in|for|of|over in) )/iu,
    'contacts $1',
  ],
  // "Who can I visit near Mallow"
  [
    /^(?:who|which \p{L}+)(?: else)? (?:can|could|should) (?:i|we) (?:visit|see|call (?:in )?(?:to|on)|drop in(?:to| to| on)?) (?=(?:in|near|around|close to)\b)/iu,
    'accounts ',
  ],
  [
    /^who (?:runs|heads|is in charge of|['’]s in charge of) (?:it|that|them|the place|there)(?=[\s?.!]*$)/iu,
    "who's the managing director there",
  ],
  // "What did Ana say last time"
  [
    /^what did (?!(?:i|we|they|he|she|you|it)\b)([^,?]{3,40}?) (?:say|want|need|ask for|tell (?:me|us)|think)(?: (?:the )?last time| last)?(?=[\s?.!]*$)/iu,
    'visit reports with $1',
  ],
  // "Have I ever met Liam Daly"
  [/^have (?:i|we) ever (?:met|seen|visited|been (?:to|in|at|with)) (?=\S)/iu, 'did I visit '],
  // "Is the Ballymore retrofit won yet"
  [
    /^(?:is|was|has) (the (?:(?!(?:with|at|in|for|of) )[\p{L}\d’'-]+ ){1,5}?)(?:been )?(?:won|lost|closed|signed|done|finished)(?: yet| already| now)?(?=[\s?.!]*$)/iu,
    "what's the status of $1",
  ],
  [/^who(?:['’]?s| is) in charge(?= (?:at|of|in|there)\b)/iu, "who's the managing director"],
  // "Who's my contact for the freezer retrofit in Mallow"
  [/^who(?:['’]?s| is) (?:my|our|the) contact (?:for|on) (?=the )/iu, "who's the main contact of "],
  // "My last appointment". The last visit or meeting can be that of the customer in the chat.
  [
    /^(?:(?:open|show|tell|give) (?:me )?)?(?:(?:my|our|the) )?(?:last|previous|most recent) appointment(?=(?: with\b.*)?[\s?.!]*$)/iu,
    'what was my last meeting',
  ],
  // "How much is the freezer job worth", "who's the Cahir job with"
  [
    /^how much (?:is|was) ((?:the|that|this|my|our) (?:[\p{L}\d’'-]+ ){1,5}?(?:deal|job|opportunity|lead))(?: (?:worth|for))?(?=[\s?.!]*$)/iu,
    "what's the value of $1",
  ],
  [
    /^who(?:['’]?s| is| was) (the (?:[\p{L}\d’'-]+ ){1,5}?(?:deal|job|opportunity|lead|meeting|visit|appointment|task)) (?:with|for)(?=[\s?.!]*$)/iu,
    "who's the main contact of $1",
  ],
  // "Which one is worth more"
  [
    /^which (?:one |of (?:them|those|these) )?(?:is|was|['’]s) (?:worth more|(?:the )?(?:bigger|larger)(?: one)?)(?=[\s?.!]*$)/iu,
    'which is the biggest',
  ],
  // "What does Kilkenny Biologics have open with us"
  [
    /^what (?:does|do|has|have) (?!(?:i|we|they|he|she|you|it)\b)([^?,]{3,40}?) (?:have |got )?open(?: with us| now| at the moment)?(?=[\s?.!]*$)/iu,
    'open deals with $1',
  ],
  // "How much have we open with him"
  [
    /^how much (?:have (?:i|we)|do (?:i|we) have) (?:got )?(?:open|going) (?=(?:with|for|at)\b)/iu,
    'open deals how much ',
  ],
  // "What's outstanding for Tralee Cider", "anything to do for Tralee Cider"
  [new RegExp(`^(?:what|anything|something)${have} (?:${unfinished}) (?:for|with|at|about) `, 'iu'), 'open tasks for '],
  // "What's he got open with us"
  [
    /^what(?:['’]?s| has| have| do| does) (?:he|she|they) (?:have |got )?open(?: with us| now| at the moment)?(?=[\s.?!]*$)/iu,
    'open deals with them',
  ],
  // "Anything I need to do for her"
  [
    /^(?:(?:is|have|do) (?:there|i|we)(?: have| got)? )?(?:what|anything|something)(?: else)?(?: that)?(?: do| should| must| have)? (?:i|we)(?:['’]ve| have| still| need| got| should| must)* (?:to )?do (?=(?:for|with|about) )/iu,
    'open tasks ',
  ],
  // "What's on my list today"
  [
    /^what(?:['’]?s| is| have i| do i have| else is)(?: (?:left|still|got))* on (?:my|the) (?:to[- ]?do )?list\b/iu,
    'open tasks',
  ],
  // "Am I late with anything"
  [
    /^(?:am i|are we) (?:late|behind|overdue) (?:with|on) (?:any(?:thing)?|something)(?: tasks?)?(?=[\s?.!]*$)/iu,
    'overdue tasks',
  ],
  // "Where are we with the freezer retrofit"
  [
    /^(?:where are we|how are we (?:fixed|doing|getting on|set)|how(?:['’]?s| is) it going|what(?:['’]?s| is) (?:the (?:story|latest|status|situation|craic|update|news)|happening|going on|new|up)) (?:with|on|at) (?=(?!him\b|her\b|them\b|it\b|that\b|this\b|me\b|my\b|the \d|\d|today\b|tomorrow\b|next\b|\p{L}+day\b)\S)/iu,
    'show me ',
  ],
  // "Accounts with no visits this year"
  [
    /^(.*\b(?:accounts|customers|clients|companies|prospects)) (?:with no|without(?: any| an?)?) (?:visits?|meetings?|contact|calls?)(?= (?:this|last|since|in|for)\b)/iu,
    "$1 I haven't visited",
  ],
  // "Who was I talking to yesterday"
  [/^who (?:was|were) (?:i|we) (?:talking|speaking|chatting) (?:to|with)\b/iu, 'who did I meet'],
  // "How did the last visit to Ballymore go", "what happened at the last meeting with Aoife"
  [
    /^(?:how did|what happened (?:at|in|on|during)) (?:the|my|our) (?:last )?(?:visit|meeting|call|appointment) (?:to|with|at|in) ([^?,]{2,60}?)(?: go)?(?=[\s?.!]*$)/iu,
    'visit reports with $1',
  ],
  // "When was I there last", "when did I call them last"
  [
    /^when (was|were|did) (i|we) (there|(?:at|in|with|see|meet|visit|call|contact|talk to|speak to) [^?,]{2,60}?) last(?=[\s?.!]*$)/iu,
    'when $1 $2 last $3',
  ],
  // "What does she have coming up", "what have we with them next week"
  [
    /^what(?: (?:does|do|has|have)|['’]s) (he|she|they)(?: have| got)?(?: got)? (?:coming up|on|scheduled|planned)(?= |[\s?.!]*$)/iu,
    'appointments with $1',
  ],
  // "What has Orla got on next week", "is Orla free on Monday"
  [
    /^what(?:['’]s| is| has| does) (?!(?:i|we|they|he|she|you|it|that|this|there|the|my|our|new|next|open|due|planned|on|up)\b)(\p{L}[\p{L}’'-]*(?: \p{L}[\p{L}’'-]*)?) (?:got |have )?on(?= (?:today|tomorrow|this|next|on|\p{L}+day)\b|[\s?.!]*$)/iu,
    'appointments with $1',
  ],
  [
    /^is (?!(?:it|that|this|there|he|she|the|my)\b)(\p{L}[\p{L}’'-]*(?: \p{L}[\p{L}’'-]*)?) (?:free|busy|available|around|off)(?= (?:today|tomorrow|this|next|on|at|\p{L}+day)\b|[\s?.!]*$)/iu,
    'appointments with $1',
  ],
  // "Did I talk to Gerard Hanley lately"
  [
    /^(?:did|have) (?:i|we) (?:ever |already )?(?:talk(?:ed)?|speak|spoke|spoken|chat(?:ted)?) (?:to|with) ([^?,]{3,40}?)(?= (?:lately|recently|today|yesterday|this|last|in|on|since)\b|[\s?.!]*$)/iu,
    'call reports with $1',
  ],
  // "I'm running late for the compressor review"
  [
    /^(?:i['’]?m|we['’]?re|i am|we are) (?:running |going to be |gonna be )?late for (?=(?:the|my|our) (?!next one\b))/iu,
    'show me ',
  ],
  [
    /^(?:i['’]?m|i am) (?:running |going to be |gonna be )?late for my next one(?=[\s?.!]*$)/iu,
    'show me my next appointment',
  ],
  [/^(?:i['’]?m|we['’]?re|i am|we are) not (?:going to(?: make)?|making|attending) (?=(?:the|my|our) )/iu, 'show me '],
  [
    /^((?:show(?: me)? |any |what |which |my |list )*)overdue (deals|opportunities)\b/iu,
    '$1open $2 closing before today',
  ],
  // "I'm free on Monday morning, right?"
  [
    /^(?:so )?i['’]?m (free|busy|off)(?= )([^,?]+?)[\s,]*(?:(?:am i|is that|that['’]s)? ?right|amn['’]?t i|aren['’]?t i|am i not)?[\s?.!]*$/iu,
    'am I $1$2',
  ],
  // "The bigger one"
  [/^((?:and |show(?: me)? |open )*)the (?:bigger|larger|dearer)(?: one)?(?=[\s?.!]*$)/iu, '$1the biggest one'],
  [/^((?:and |show(?: me)? |open )*)the (?:smaller|cheaper)(?: one)?(?=[\s?.!]*$)/iu, '$1the smallest one'],
  // "When were we last in touch with Mallow Creamery"
  [/^when (?:was|were) (i|we) last in touch with /iu, 'when did $1 last contact '],
  [
    /^(?:has|have) (?:anyone|anybody|somebody|we|i) been in touch with ([^?,]{3,40}?)(?: lately| recently| yet)?(?=[\s?.!]*$)/iu,
    'when did we last contact $1',
  ],
  // "Give me his details"
  [/^(?:give|show|tell|get)(?: me)? (?:his|her|their|its) (?:details|info(?:rmation)?)(?=[\s?.!]*$)/iu, 'show it'],
  // "Who did I meet", after a question about a visit
  [
    /^(?:and )?who did (?:i|we) (?:meet|see|talk to|speak to|speak with)(?: there| then)?(?=[\s?.!]*$)/iu,
    'who was it with',
  ],
  [/^who(?:['’]?s| is) (?:on|behind) (?:it|that|this)(?: one| deal)?(?=[\s?.!]*$)/iu, 'who is the contact'],
  [/^who (?:decides|makes the decisions?) (?:there|for them)(?=[\s?.!]*$)/iu, 'who decides'],
  // "Who did I last meet"
  [
    /^who did (?:i|we) (?:last (?:meet|see|visit|talk to|speak to|speak with)|(?:meet|see|visit|talk to|speak to|speak with) last)(?=[\s?.!]*$)/iu,
    'who was my last meeting with',
  ],
  // "What deals did I open this month"
  [
    /^(?:what|which|how many) (deals?|opportunit(?:y|ies)|leads?|accounts?|customers?|contacts?|tasks?) (?:did (?:i|we) (?:open|start|create|add|enter)|have (?:i|we) (?:opened|started|created|added|entered))\b/iu,
    '$1 created',
  ],
  // "What time do I start on Monday", "how late am I finishing"
  [
    /^(?:what time|when) (?:do|am|will) i (?:start(?:ing)?|begin(?:ning)?)(?=[\s?.!]*$)/iu,
    "what's my first meeting today",
  ],
  [/^(?:what time|when) (?:do|am|will) i (?:start(?:ing)?|begin(?:ning)?)\b/iu, "what's my first meeting"],
  [
    /^(?:how late|what time|when) (?:do|am|will) i (?:finish(?:ing|ed)?|be done|done|working)(?=[\s?.!]*$)/iu,
    "what's my last meeting today",
  ],
  [
    /^(?:how late|what time|when) (?:do|am|will) i (?:finish(?:ing|ed)?|be done|done|working)\b/iu,
    "what's my last meeting",
  ],
  [/^my day(?=[\s?.!]*$)/iu, "what's on today"],
  // "What was the last thing I did with Tralee Cider"
  [/^what was the last thing (?:i|we) did (?:with|for|at) /iu, 'last meeting with '],
  // "What's the plan for Friday"
  [
    /^what(?:['’]?s| is) (?:the|my|our) plan(?: for)?(?= (?:today|tomorrow|this|next|the|on|\w+day)\b|[\s?.!]*$)/iu,
    "what's on",
  ],
  // "When was the last time I was in with Tralee Cider"
  [
    /^(?:when(?: was| is|['’]?s) the last time (?:that )?|how long (?:is it |has it been )?since )(i|we) (?:was |were |called )?(spoke|talked|saw|met|visited|called|rang|contacted|in|at|with)(?: (?:to|with|in|at))* (?=\S)/iu,
    'when was $1 last $2 ',
  ],
  // "Which customers did I visit last week" asks for reports of visits, not for customers with a later call.
  [
    /^(?:which|what) (?:of (?:my|our) )?(?:customers|clients|accounts|companies|prospects|people|contacts) (?:did|have) (i|we) (visit|see|meet)(?:ed|n)?\b/iu,
    'who did $1 $2',
  ],
  // "Do I have to do anything for Gerard"
  [/^(?:do|have) (?:i|we) (?:have |need |got )?to do (?:anything|something) (?=(?:for|with|about)\b)/iu, 'open tasks '],
  // Searches can't tell what has changed since a day.
  [/^(?:what(?:['’]?s| is)|anything) new (?:since|today|this|in)\b.*/iu, 'what is new'],
  // "Who bought from us in December"
  [
    /^who (?:bought|ordered)(?: (?:anything|something))?(?: (?:from|off) us)?(?=[\s?.!]*$| (?:this|last|in|since)\b)/iu,
    'deals we won',
  ],
  [/^(?:show|list|any)(?: me)?(?: my| the)? overdue(?=[\s?.!]*$)/iu, 'overdue tasks'],
  // "Any demos coming up"
  [
    /^((?:(?:any|when|where|what|my|next|is there|do i have|have i)(?:['’]?s| is)? )(?:[^,?]*? )?)demo(s)?\b/iu,
    '$1demonstration appointment$2',
  ],
  // "Did I ring Gerard back"
  [
    /^(?:did|have) (?:i|we) (?:ever |already )?(?:ring|rang|rung|phoned?|call(?:ed)?) (?!(?:him|her|them|it)\b)([^?,]{3,40}?)(?: back)?(?: yet| already)?(?=[\s?.!]*$| (?:today|yesterday|this|last|in|on|since)\b)/iu,
    'call reports with $1',
  ],
  // "What was our biggest win this year"
  [
    /^what (?:was|is|were) (?:my|our|the) (biggest|largest|best|last|latest|smallest) win(?=[\s?.!]*$| )/iu,
    'the $1 deal we won',
  ],
  [/^(?:and )?where (?:do (?:i|we) (?:have|need) to (?:go|be)|am i going|are we going)(?=[\s?.!]*$)/iu, 'where is it'],
  // "Where do I need to be at two"
  [
    /^where (?:do|have|am) i (?:(?:need|have|got|supposed) )*(?:to )?(?:be )?(?=(?:at|on) (?!the\b))/iu,
    "where's my meeting ",
  ],
  [/^what(?:['’]?s| is) happening next(?=[\s?.!]*$)/iu, "what's next"],
  // "Anyone in purchasing"
  [
    /^(?:is there |and )*(?:any(?:one|body)|who(?:['’]?s| is)?) (?:there )?in (?:purchasing|procurement|buying)(?= |[\s?.!]*$)/iu,
    'only the buyers',
  ],
  // "Find Caoimhe at Cahir Dairies"
  [
    /^(?:find|show(?: me)?|look up|who(?:['’]?s| is)) (?!(?:the|my|our|an?|all|any|some|me|what|who|in|at|working|new|open|any\p{L}+|some\p{L}+|every\p{L}+)\b)((?![\p{L}-]+s\b)\p{L}[\p{L}’'-]*(?: (?![\p{L}-]+s\b)\p{L}[\p{L}’'-]*)?) (?:at|from) (?=\p{L}+ \p{L})(?!.*\b(?:meeting|visit|call|appointment|review|deal|lead|task)\b)/iu,
    'contact $1 at ',
  ],
  // "When was I last in Galway"
  [/^when (?:was|were) (?:i|we) last in (\p{Ll}+|\p{Lu}\p{L}+)(?=[\s?.!]*$)/u, 'when was my last meeting in $1'],
  // "How many bakeries have we". Otherwise, only companies with this name would count.
  ...Object.entries({ dairies: 'dairy', creameries: 'dairy', bakeries: 'bakery' }).map(
    ([companies, industry]): [RegExp, string] => [
      new RegExp(
        `^((?:(?:how many|show|list|find|give|me|all|the|any|which|what|do (?:i|we) have|my|our)\\s+)*)${companies}(?: (?:do|have) (?:i|we)(?: have| got)?| are there)?(?=[\\s?.!]*$)`,
        'iu',
      ),
      `$1companies in the ${industry} industry`,
    ],
  ),
  [/^who(?:['’]?s| is) the (first|second|third|last|next) with(?=[\s?.!]*$)/iu, 'who is the $1 one with'],
  // "When was Tralee Cider last visited"
  [
    /^when (?:was|were) ([^?,]{3,40}?) last (visited|called|contacted|seen)(?=[\s?.!]*$)/iu,
    'when did we last contact $1',
  ],
  // "What jobs have I for tomorrow"
  [
    /^(what|which|any|how many) jobs (?=(?:have|do) (?:i|we)\b|(?:are )?(?:on |for |due )?(?:today|tomorrow|this|next)\b)/iu,
    '$1 tasks ',
  ],
  // "I'm at Kerrigan's now, what's open"
  [
    /^(?:i['’]?m|i am|we['’]?re|we are) (?:at|in|with|outside) ([^?,]{3,30}?)(?:['’]s)?(?: now)?[\s,]+what(?:['’]?s| is| do we have| have we)(?: got)? open(?=[\s?.!]*$)/iu,
    'open deals with $1',
  ],
  // "I'm outside Ballymore Creamery", "Una Power is on the phone"
  [
    /^(?:i['’]?m|i am|we['’]?re|we are) (?:just |now |here )*(?:at|outside|on (?:the|my) way to|heading to|driving to|going to|nearly at|parked at) ((?:\p{Lu}[\p{L}’'&-]+(?: (?:and|of))? ?)+?)(?: now| soon)?(?=[\s?.!]*$)/u,
    'show me $1',
  ],
  [
    /^((?:\p{Lu}[\p{L}’'&-]+ )+)(?:is|are|['’]s) (?:on the (?:phone|line)|here|calling(?: me)?|ringing(?: me)?)(?: now)?(?=[\s?.!]*$)/u,
    'show me $1',
  ],
  // "When did we start the tunnel freezer deal", "how old is the tunnel freezer deal"
  [
    /^(?:when did (?:i|we) (?:start|open|create|begin|add)|how old is) (the [^?,]{3,50}? (?:deal|opportunity|lead))(?=[\s?.!]*$)/iu,
    'when was $1 created',
  ],
  // "What was the last thing I sold", "my last won deal"
  [
    /^(?:what(?:['’]?s| is| was) )?(?:my|our|the) last (?:thing|deal|job) (i|we) (?:sold|won)(?=[\s?.!]*$| )/iu,
    'the last deal $1 won',
  ],
  [
    /^(?:what(?:['’]?s| is| was) )?(?:my|our|the) last (won|lost) (?:deal|opportunity|one)(?=[\s?.!]*$| )/iu,
    'the last deal we $1',
  ],
  [
    /^(?:which|what) (deals|opportunities|leads) (?:have|are)(?: been)? open (?:the )?longest(?=[\s?.!]*$)/iu,
    'oldest open $1',
  ],
  // "Did we ever do anything with Tuam Cider"
  [/^(?:did|have) (?:i|we) ever (?:do|done) (?:anything|business|work) (?:with|for) /iu, 'deals we won with '],
  [
    /^(?:give me |show me )?(?:a |the )?(?:rundown|overview|summary) (?:of|for) (?:my )?(?=(?:today|tomorrow|\w+day|next|this)\b)/iu,
    "what's on ",
  ],
  [/^am i (?:double|over) ?booked(?= )/iu, "what's on"],
  // "Show me my reports from December"
  [
    /^((?:(?:show|list|find)(?: me)? |any |what |which |my |the |all )*)reports (?=(?:from|for|in|about|with|on|this|last)\b)/iu,
    '$1call reports ',
  ],
  [new RegExp(`^what(?:['’]?s| is) stuck (?=(?:in|at) (?:${stages})\\b)`, 'iu'), 'deals '],
  [/^who else (is|are|['’]s) (coming|going|attending)\b/iu, 'who $1 $2'],
  [/^(?:where|when) do i have to be next(?=[\s?.!]*$)/iu, 'what is my next appointment'],
  [/^what(?:['’]?s| is) next to close(?=[\s?.!]*$)/iu, 'which deal closes first'],
  // "What my afternoon looks like", after "tell me"
  [/^what my (morning|afternoon|evening|day) looks? like(?=[\s?.!]*$)/iu, "what's on this $1"],
  [
    /^(which (?:deal|opportunity|one)) (?:is|are) (?:due|going|expected) to close (first|next)(?=[\s?.!]*$)/iu,
    '$1 closes $2',
  ],
  [
    /^who else (?:from|at|in) ([^?,]{3,40}?) (?:can|could|should) (?:i|we) (?:invite|call|ring|ask|contact|meet)(?=[\s?.!]*$)/iu,
    'who works at $1',
  ],
  // "How the heat recovery deal is coming along", after "I was wondering"
  [
    /^how (the [^?,]{3,60}?) (?:is|are) (?:coming along|going|getting on|doing|progressing)(?=[\s?.!]*$)/iu,
    'show me $1',
  ],
  [
    /^when is the next time (?:that )?i(?:['’]?m| am)? (?:going to be |will be )?(?=(?:in|at|with)\b)/iu,
    'when am I next ',
  ],
  [/^how long (?:is it|has it been) since (i|we) last /iu, 'when was $1 last '],
  // "The person who is in charge of buying at Kinsale Poultry"
  [
    /^(?:(?:give me|show me|what(?:['’]?s| is)|who(?:['’]?s| is)) )?(?:the (?:name of the )?(?:person|man|woman) (?:who|that) )?(?:is )?(?:in charge of|looks after|responsible for|does) (?:the )?(?:buying|purchasing|procurement) (?:at|in|for) /iu,
    "who's the buyer at ",
  ],
  // "Go to Friday"
  [/^(?:go|jump|switch|skip) to (?=(?:\w+day|tomorrow|next|this)\b)/iu, "what's on "],
  // "Any follow-ups I forgot"
  [/^((?:any|what|which|how many|show|list|my|open|overdue)\b[^,?]*?) follow[- ]?ups\b/iu, '$1 tasks'],
  // "How much business have we done with Galway Smokehouse"
  [/^(?:how much|what) business (?:have|did) (?:i|we) (?:done|do) with /iu, 'how much did we win with '],
  [/^who else(?:['’]?s| is| are) (?:from |in )?there(?=[\s?.!]*$)/iu, 'who works there'],
  // "What did Lough Derg spend with us this year"
  [
    /^(?:what|how much) (?:did|have|has) (?!(?:i|we|they|he|she|you|it)\b)([^?,]{3,40}?) (?:spend|spent|buy|bought|order(?:ed)?)(?: (?:with|from|off) us)?(?=[\s?.!]*$| (?:this|last|in|so far|before)\b)/iu,
    'deals we won with $1',
  ],
  // "Is Kinsale Poultry a customer"
  [
    /^(?:is|are) (?!(?:it|this|that|they|he|she|there|any)\b)([^?,]{3,40}?) (?:already |still )?an? (?:customer|prospect)(?: or (?:an? |just an? )?(?:customer|prospect))?(?: of ours| now| yet| already)?(?=[\s?.!]*$)/iu,
    "what's the type of $1",
  ],
  // "Customers we won this year"
  [
    /^(?:(?:show|list|give|find)(?: me)? )?(?:the |my |all |any |which |what )*(?:customers|clients|accounts)(?: that| which| did)? (i|we)(?:['’]ve| have)? (won|lost|win|lose)\b/iu,
    'deals $1 $2',
  ],
  // "Whose is the first one"
  [/^whose (?:(?:deal|job|lead|task) )?is (.+?)(?=[\s?.!]*$)/iu, 'who is $1 with'],
  // "How do I get to Tralee Cider"
  [/^(?:how (?:do|can) (?:i|we) get|navigate) (?:to )?/iu, 'directions to '],
  [/^where(?:['’]?s| is) (?:the|my) next one(?=[\s?.!]*$)/iu, "where's my next appointment"],
  [
    /^who was the last (?:person|one|customer) (?:i|we) (?:met|saw|visited)(?: with)?(?=[\s?.!]*$)/iu,
    'who was my last meeting with',
  ],
  // "Did anything close"
  [/^did (?:anything|something|any(?: deals?)?) close\b/iu, 'closed deals'],
  // "What are we selling them"
  [/^what (?:are|do) (?:i|we) (?:selling|sell|quoting|offering|quote|offer)(?: to)? /iu, 'open deals with '],
  // "How did we do last month"
  [
    /^how (?:did|have|are) (?:i|we) (?:do|done|doing|get on|getting on|got on)(?= (?:last|this|in|so far)\b|[\s?.!]*$)/iu,
    'deals we won',
  ],
  // "What did they buy before"
  [
    /^what (?:did|have|has) (?:they|he|she) (?:ever |already )?(?:buy|bought|order(?:ed)?|tak(?:e|en))(?: from us| off us)?(?: before| already| in the past| so far)?(?=[\s?.!]*$)/iu,
    'deals we won with them',
  ],
  [
    /^(?:are|is) (?:they|it|this|that) (?:already |still )?an? (?:customer|prospect)(?: or (?:an? |just an? )?(?:customer|prospect))?(?: now| yet| already)?(?=[\s?.!]*$)/iu,
    'what type are they',
  ],
  // "When do I have to be there"
  [
    /^(?:when|what time) (?:do|have) (?:i|we) (?:have |need |got )?(?:to be|be) there(?=[\s?.!]*$)/iu,
    'when does it start',
  ],
  // "What did I write about Eoin last", "what did I just write"
  [
    /^what did (?:i|we) (?:last )?(?:write|note|put|jot)(?: down)? (?:about|on|for) ([^?,]{2,60}?)(?: last(?: time)?)?[\s.?!]*$/iu,
    'notes for $1',
  ],
  // "Deals that should have closed by now"
  [
    /^(.*\b)((?:deals|opportunities))(?: that| which)? (?:should(?:['’]ve| have)(?: been)?|were (?:due|supposed|meant) to(?: have)?) closed?(?: by now| already)?(?=[\s?.!]*$)/iu,
    '$1open $2 closing before today',
  ],
  // "What do I still owe Gerard"
  [/^what (?:do|did) (?:i|we) (?:still )?owe /iu, 'open tasks for '],
  // "Could you tell me when I last spoke to Clonmel Mills"
  [
    /^.*\bwhen (i|we) (?:was |were )?last (spoke|talked|chatted|saw|met|visited|called|rang|contacted|in|at)(?: (?:to|with|in|at))? (?=\S)/iu,
    'when was $1 last $2 ',
  ],
  // "What time have I to be in Limerick"
  [/^((?:what time|when|where)) have (?:i|we) (?:got )?to be (?:in|at) /iu, '$1 am I in '],
  // "What did I close in December"
  [/^((?:what|which deals|how many(?: deals)?|how much)) did (?:i|we) close\b/iu, '$1 did we win'],
  // "What did I talk to Aoife about last time", "what was agreed at the last meeting with Aoife"
  [
    /^what (?:did (?:i|we) (?:last )?(?:talk|speak|chat|discuss|agree|say)(?: about)?|was (?:last )?(?:said|discussed|agreed|decided)(?: (?:at|in|on|during) (?:the|our|my) (?:last )?(?:meeting|visit|call|appointment))?)(?: (?:the )?last time)? (?:to|with|at|in) ([^?,]{2,60}?)(?: about)?(?: (?:the )?last time| last)?[\s.?!]*$/iu,
    'visit reports with $1',
  ],
  [
    /^what (?:did (?:i|we) (?:last )?(?:talk about|discuss|agree|say)|was (?:said|discussed|agreed))(?: (?:with|to) (?:them|him|her))?(?: (?:the )?last time| last)?[\s.?!]*$/iu,
    'visit reports with them',
  ],
  // "What have I got on after lunch", "what's my afternoon like"
  [/^((?:what(?:['’]?s)?|anything|am i|do i)\b[^,?]*?) after lunch(?: today)?(?=[\s.?!]*$)/iu, '$1 this afternoon'],
  [
    /^(?:what|how)(?:['’]?s| is| does) (?:my|the) (morning|afternoon|evening)(?: look(?:ing)?)?(?: like)?(?=[\s.?!]*$)/iu,
    "what's on this $1",
  ],
  // "What needs doing today"
  [
    /^what(?:['’]?s| is| else)? (?:needs? (?:doing|to be done|to get done|finishing)|has to be done)(?= \p{L})/iu,
    'tasks due',
  ],
  // "What else have I for Aoife Brennan" also asks for tasks, and "what's coming up with her" for appointments.
  [/^what else (?:have (?:i|we)|do (?:i|we) have|is there)(?: got)?(?: to do)? for /iu, 'tasks for '],
  [/^what(?:['’]?s| is|s) coming up\b/iu, 'appointments'],
  [/^(?:and )?when(?:['’]?s| is) the next time\b/iu, 'next appointment with them'],
  [/^(?:what|which tasks?) (?:am i|are we) (?:late|behind) (?:with|on)\b/iu, 'overdue tasks'],
  // "What have we open with Tralee Cider"
  [new RegExp(`^what${have} open (?=(?:with|for|at) )`, 'iu'), 'open deals '],
  [new RegExp(`^what(?:['’]?s| is) (?:in|at) (?=(?:${stages})\\b)`, 'iu'), 'deals in '],
  // "How much is in negotiation"
  [
    new RegExp(
      `^how much(?: money| business)?(?:['’]?s| is| (?:do|have) (?:i|we)(?: (?:have|got))?)? (?:in|at) (?=(?:${stages})\\b)`,
      'iu',
    ),
    'how much are my deals in ',
  ],
  // "What's the biggest one in proposal"
  [
    new RegExp(
      `^(what(?:['’]?s| is)) the (biggest|largest|smallest|newest|oldest)(?: one)? (?=(?:in|at) (?:${stages})\\b)`,
      'iu',
    ),
    '$1 the $2 deal ',
  ],
  // "I'm in Tralee, who can I visit"
  [
    /^(?:i['’]?m|i am|we['’]?re|we are) (?:.{0,20} )?(?:in|near|around|to) ([\p{L}\s]+?)(?: \w+day| today| tomorrow)?[,.]? (?:who|what|which \p{L}+) (?:can|could|should|will) (?:i|we) (?:visit|see|call (?:in )?(?:to|on|into)|drop in (?:to|on))\b/iu,
    'accounts in $1',
  ],
  [
    /^who(?: else)?(?:['’]?s| is| are)(?: else)? at (?=\S)(?!.*\b(?:meeting|visit|call|appointment|review|demo|lunch)\b)/iu,
    'who works at ',
  ],
  // "What have we going on with Ballymore"
  [
    /^(?:what(?:['’]?ve| have) (?:i|we)|have (?:i|we) (?:got )?anything|(?:is there )?anything) (?:got )?going(?: on)? (?=(?:with|at|for)\b)/iu,
    'open deals ',
  ],
  // "Which buyers do I know in Cork"
  [
    new RegExp(
      `^((?:(?:(?:show|give|list|find|get)(?: me)?|which|what|any|how many|the|my|all|(?:i need |i want )?(?:an? )?list of|do (?:i|we) (?:have|know)) )*)(${roles})s (?:do (?:i|we) (?:have|know) )?(?=(?:in|at|around|near|from|for)\\b)`,
      'iu',
    ),
    '$1contacts who are $2 ',
  ],
  // "Is there a buyer at Tralee Cider"
  [
    new RegExp(
      `^(?:is there |(?:do|have) (?:i|we) (?:have |know |got )?|any |(?:find|show|get|give|look up)(?: me)? )?(?:an? |the )?(${roles}) (?:at|in|for|with|of) (?=\\S)`,
      'iu',
    ),
    "who's the $1 at ",
  ],
];

/** Begins questions such as "what's outstanding for Tralee Cider" with a type. Returns all others unchanged. */
export function toPlainQuestion(written: string): string {
  const text = written
    .trimStart()
    .replace(greeting, '')
    // "Any chance you could tell me when I'm seeing Gerard", "can you check if I'm free on Thursday"
    .replace(
      /^(?:(?:hi|hey|hello|ok|so|and)[\s,]+)*(?:any chance|is there any chance) (?:that )?(?:you|ye) (?:can|could) /iu,
      '',
    )
    .replace(
      /^(?:(?:hi|hey|hello|ok|so|and|please|(?:can|could|will|would) you)[\s,]+)*(?:check|see|look|tell me|let me know) (?:if|whether) (?:(i)(?:['’]?m| am)|(we)(?:['’]?re| are)) /iu,
      (_, i?: string) => (i ? 'am I ' : 'are we '),
    )
    .replace(/^(?:(?:can|could|will|would) you )?tell me (?=when (?:i|we)\b)/iu, '')
    .replace(
      /^(?:(?:hi|hey|hello|ok|so|and)[\s,]+)*(?:please |(?:can|could|would|will) you (?:please )?)(?=(?:find|show|get|give|tell|look|list|remind me (?:what|when|where|who|which|how))\b)/i,
      '',
    )
    .replace(
      /^(?:i (?:need|want) to know|i['’]?d like to know|do you know|any idea) (?=(?:when|where|who|what|which|how)\b)/i,
      '',
    )
    .replace(/^(?:tell|remind) me (?=(?:when|where|who|what time|what my|which|how)\b)/i, '')
    // "Show me his open deals instead"
    .replace(
      /^((?:show|find|list|what|who|which|how|when|where|any)\b.*\S),? (?:instead|so|then|anyway)(?=[\s?.!]*$)/iu,
      '$1',
    )
    .replace(/^((?:what|who|which|how|when|where)\b.*\S),? again(?=[\s?.!]*$)/iu, '$1')
    // "Who is he"
    .replace(
      /^who(?:['’]?s| is) (he|she)(?=[\s?.!]*$)/iu,
      (_, who: string) => `what's ${who.toLowerCase() === 'he' ? 'his' : 'her'} job title`,
    )
    // "Where I have to be next", after "could you tell me"
    .replace(/^(where|when|what time|who|what) (i|we) (have|need) to (?=\p{L})/iu, '$1 do $2 $3 to ')
    .replace(
      /^(where|when|what|who|how much) ((?:the|my|our|his|her|their) [^?,]{3,60}?) (is|are|was)(?=[\s?.!]*$)/iu,
      '$1 $3 $2',
    )
    // "This Friday, am I free"
    .replace(
      /^((?:on |this |next )?(?:\p{L}+day|tomorrow|next week)(?: (?:morning|afternoon|evening))?),? ((?:am i|are we|do i|have i|(?:what|who) (?:am|have|do) i)\b[^?]+?)[\s?.!]*$/iu,
      '$2 $1',
    )
    // "Customers I have not seen for more than six months"
    .replace(
      /(?<=\b(?:not|n['’]?t)\b.* )(?:for|in) (?:more than|over|at least) (?=\w+ (?:days|weeks|months)\b)/iu,
      'in ',
    )
    // "Leads older than a month"
    .replace(
      /(?<=\b(?:leads|deals|opportunities)\b.*) (?:(?:that|which) are )?older than (an?|one|\w+) (days?|weeks?|months?|years?)(?=[\s?.!]*$)/iu,
      ' created before $1 $2 ago',
    )
    // "I need the phone number of the buyer"
    .replace(/^(?:i (?:need|want)|give me|get me) (?=the (?:\p{L}+ )?(?:number|e-?mail|address|phone)\b)/iu, "what's ")
    // "Contacts in county Waterford"
    .replace(/(?<=\b(?:in|around|near|from) )(?:the )?(?:county|co\.?) (?=\p{L}{3})/giu, '')
    // "Can you tell me when I'm seeing Gerard"
    .replace(
      /^(when|where|what time|who|what) (?:(i)(?:['’]?m| am)|(we)(?:['’]?re| are)) (?=\p{L}+ing\b)/iu,
      (_, word, i?: string) => (i ? `${word} am I ` : `${word} are we `),
    )
    .replace(/^(when|where) (?:i['’]?m|i am) (?=(?:next|in|at|with|back)\b)/iu, '$1 am I ')
    .replace(/^((?:and |show(?: me)? )*)the hottest(?: (?:ones?|leads?))?(?=[\s?.!]*$)/iu, '$1the hot ones')
    // "Next week's tasks"
    .replace(/^((?:next|this|last) (?:week|month|quarter|year))['’]?s (?=\p{L}+s\b)/iu, '$1 ')
    .replace(sourceWords, 'from the ')
    .replace(/(?<=\b(?:dairies|bakeries|creameries|breweries|distilleries)) from /iu, ' in ')
    // "Deals with a close date in February"
    .replace(
      /\bwith an? (?:clos(?:e|ing) date|(due) date) (?=(?:in|on|before|after|by|this|next)\b)/i,
      (_, due?: string) => (due ? 'due ' : 'closing '),
    )
    // "Deals with the Mallow companies"
    .replace(
      /\b(?:with|of|at|for) (?:the|my|our) (\p{L}+) (?:companies|customers|accounts|clients)(?=[\s?.!]*$)/iu,
      'in $1',
    )
    // "The Tralee Cider people"
    .replace(
      /(?<=\b(?:with|to|for|from) )the ((?:\p{Lu}[\p{L}’'-]* )+)(?:people|lads|crowd|guys|folks|team|gang)(?=[\s?.!]*$| )/u,
      '$1',
    )
    .replace(/\bmd\b|\bboss(?= (?:at|in|of|there)\b)/i, 'managing director')
    .replace(/\b(have|had) (i|we) not (?=seen|met|visited|been|called|contacted)/i, "$1n't $2 ")
    // "Who haven't I seen in ages". The answer says which period that is.
    .replace(
      /(?<=n['’]?t .*\b(?:seen|met|visited|called|contacted|spoken to|talked to|been to|heard from)\b.*)(?:in|for) (?:ages|ever|a (?:good |long )?(?:while|time))(?=[\s?.!]*$)/i,
      'in 3 months',
    );
  const [pattern, replacement] = rewrites.find(([each]) => each.test(text)) ?? [];
  const plain = pattern && replacement ? text.replace(pattern, replacement) : text;
  // "Only the buyers" means those with the job title "Buyer".
  return plain.replace(
    /(?<=\b(?:only|just|are|who|any|them) (?:the )?(?:\p{L}+ )?)(manager|buyer|director|engineer|supervisor)s\b/iu,
    '$1',
  );
}

const somebody = '(?:i|we|he|she|they|there|(?:any|some|every)(?:one|body|thing)|nobody|no one|any)';
/** Matches the subject of a question without a question word. "Did the visit" and "do it" aren't questions. */
const asked = [
  `(?:did|does|has|had|was|were|are|is|do|have|should|shall|must|will|need|am)(?:n['’]?t)? ${somebody}`,
  "(?:did|has|have|are|do|were)(?:n['’]?t)? you",
  "(?:does|has|is|was|will)(?:n['’]?t)? (?:the|my|our|his|her|their|that|this|it)",
  "(?:did|does|has|had)(?:n['’]?t)? (?!(?:an?|the|my|our|it|that|this|to|one|two|some|lunch|breakfast|dinner|coffee|tea|good|great)\\b)\\p{L}+",
].join('|');
const plainQuestion = new RegExp(
  `^(?:(?:and|so|ok|but)[\\s,]+)*(?:how (?:many|much|often|long)|which|who|whose|where|when|why|what(?! about\\b)(?:['’]?s)?|${asked})(?!\\p{L})[^,.;:–]*$`,
  'iu',
);
/**
 * Matches polite requests such as "is it possible to add a task", and what the user reports, as in "did Ballymore
 * today, log it".
 */
const requestInQuestion =
  /\b(?:is|would) it (?:be )?(?:ok(?:ay)?|possible|alright|fine)\b|\bany chance\b|\byou (?:able|mind|please)\b|\b(?:log|note|add|put|write|save) (?:it|that|this)(?=[\s.!?]*$| (?:as|in|down|up|to|please)\b)|\bremind me\b(?! (?:what|which|who|where|how|when)\b)/i;

/**
 * Whether an utterance only asks something. Such questions never create or change records, whatever verbs they contain.
 */
export const isPlainQuestion = (text: string): boolean =>
  plainQuestion.test(text.trim()) && !requestInQuestion.test(text);

const questionStart = "(?:what|when|who|where|which|how)(?:['’]?s|['’]?re)?";
const twoQuestions = new RegExp(
  `^((?:(?:and|so|ok)[\\s,]+)*(?:${questionStart}|is there|are there|any|do (?:i|we)|have (?:i|we))\\b[^?]{6,}?)[\\s,?]+and (?:also )?(?=${questionStart}\\b)(?!.*\\b(?:worth|altogether|total)\\b)([^?]+\\??)[\\s.!]*$`,
  'iu',
);

/**
 * Matches "I have Gerard on the phone what's his credit limit", where the first part says whom the question is about.
 */
const personAndQuestion =
  /^(?:i(?:['’]?m| am) (?:here |now )?with|i(?:['’]?ve| have)(?: got)?|i(?:['’]?m| am) (?:on the phone|talking|speaking) (?:with|to)) (?!(?:an?|the|my|no|any|\d)\b)(\p{L}[\p{L}’'-]*(?: \p{L}[\p{L}’'-]*)??)(?: (?:on the (?:phone|line)|here|now|beside me))*[\s,.;–-]+((?:what|when|who|where|which|how|any|do we|have we|is there)(?:['’]?s)?\b(?=.*\b(?:his|her|their|he|she|they|him|them|we)\b).+)$/iu;

/** Matches "who works with Gerard Hanley" and "Gerard Hanley's colleagues". */
const colleaguesOf =
  /^(?:who(?: else)? works (?:at|in|for) (?!(?:my|our|his|her|their)\b)([^?,]{3,40}?)['’]?s (?:company|firm|place)|who(?: else)? works (?:with|alongside) (?!(?:me|us|him|her|them|it)\b)([^?,]{3,40}?)|(?:(?:who are|show(?: me)?|list|find) )?(?!(?:my|our|his|her|their)\b)([^?,]{3,40}?)['’]?s (?:colleagues|co-?workers))[\s?.!]*$/iu;

/**
 * Separates questions such as "where's the sales meeting and when does it end". Each gets an answer of its own.
 * Somebody's colleagues are the other contacts of their company, so the conversation has to find that person first. For
 * an unknown person, the second answer would be about an earlier one.
 */
export function splitQuestions(text: string, isContact: (name: string) => boolean): readonly string[] {
  const person = colleaguesOf.exec(text.trim())?.slice(1).find(Boolean);
  if (person && isContact(person)) return [`who is ${person}`, 'who works there'];
  const [, name, question = ''] = personAndQuestion.exec(text.trim()) ?? [];
  if (name && isContact(name))
    return [
      `who is ${name}`,
      /\b(?:his|her|their|he|she|they|him|them)\b/i.test(question) ? question : `${question} with them`,
    ];
  const [, first, second] = twoQuestions.exec(text.trim()) ?? [];
  return first && second ? [first, `and ${second}`] : [text];
}
