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

/** "$exists" with a criterion tests the records of a list. With a value, it's the same as "$pr". */
export type ComparisonOperator = keyof typeof AttributeOperator;
