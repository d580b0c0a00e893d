const AttributeOperator = {
  $co: '$co',
  $eq: '$eq',
  $ew: '$ew',
  $exists: '$exists',
  $ge: '$ge',
  $gt: '$gt',
  $le: '$le',
  $lt: '$lt',
  $ne: '$ne',
  $pr: '$pr',
  $regex: '$regex',
  $sw: '$sw',
} as const;

export const AttributeFilterOperator = { AttributeOperator } as const;

/** "$exists" with a criterion asks the records of a list; with a value it is "$pr". */
export type ComparisonOperator = keyof typeof AttributeOperator;
