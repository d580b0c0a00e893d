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

/** "$exists" asks the records of a list, all others compare a value. */
export type ComparisonOperator = Exclude<keyof typeof AttributeOperator, '$exists'>;
