/*
 * Holds an attribute, an operator and one or two values, and writes them as an argument of a node.
 * The operator is translated only when the text is written, and decides between the short form and
 * the form with oper.
 */
import { toGraphQLOperator } from '../query/operators.ts';
import { toLiteral, toName } from './syntax.ts';

/** One condition of a GraphQL query. */
export class GQLQueryParam {
  constructor(
    private readonly paramName: string,
    private readonly operator: string | undefined,
    private readonly value: unknown,
    /** End of a range. */
    private readonly value2?: unknown,
  ) {}

  getParamName(): string {
    return this.paramName;
  }

  getOperator(): string | undefined {
    return this.operator;
  }

  getValue(): unknown {
    return this.value;
  }

  translateOperator(operator = this.operator): string {
    return toGraphQLOperator(operator);
  }

  toString(): string {
    const { paramName, value, value2 } = this;
    const operator = this.translateOperator();
    if (operator === ':') {
      // Any name with this ending is written as plain RecordSet, so OrderRecordSet becomes
      // RecordSet:"MINE".
      return `${paramName.endsWith('RecordSet') ? 'RecordSet' : toName(paramName)}:${toLiteral(value)}`;
    }
    // Both ends get the same type: "1" and 5 become "1" and "5".
    const end =
      operator === 'BETWEEN' ? `,value2:${toLiteral(typeof value === 'string' ? String(value2) : value2)}` : '';
    return `${toName(paramName)}:{oper:${operator},value:${toLiteral(value)}${end}}`;
  }
}
