import { Constants } from '../../constants/index.ts';
import { fetchPage } from '../../data/manager/fetchPage.ts';
import { isOfflineReadEnabled } from '../../definition/offlineSwitches.ts';
import type { Query } from '../../model/query.ts';
import { QueryParam } from '../../model/queryParam.ts';
import type { QueryValues } from '../../util/values.ts';
import type { ScriptFieldContext } from './scriptFieldContext.ts';
import { ScriptRowWrapper } from './scriptRowWrapper.ts';

interface DynamicParam {
  readonly field?: string;
  readonly operator?: string;
  readonly value?: unknown;
}

/** A query for records on the device. If it stores none, for example in a second tab, the server answers. */
export class ScriptQuery {
  readonly #dynamicParams: QueryParam[] = [];
  #values: QueryValues | undefined;

  constructor(
    readonly resource: string,
    readonly query: Query,
    queryValues: QueryValues | undefined,
    readonly context: ScriptFieldContext | undefined,
  ) {
    this.#values = queryValues;
  }

  getParameters(): readonly string[] {
    return this.query.getParams().map((param) => param.getId());
  }

  setParameters(name: string, value: unknown): void {
    this.#values = { ...this.#values, [name]: value };
  }

  /**
   * Adds a condition to those of the query. Ignores a condition without a field, an operator or a value. 0 and "" don't
   * count as values.
   */
  addDynamicParam({ field, operator, value }: DynamicParam): void {
    if (field && operator && value) this.#dynamicParams.push(new QueryParam({ id: field, operator, value }));
  }

  async execute(offset = 0, limit: number = Constants.FETCH_LIMIT): Promise<readonly ScriptRowWrapper[]> {
    // Without an answer, scripts would fail and leave wrong values in the form.
    const isStored = await isOfflineReadEnabled();
    const page = await fetchPage({
      resource: this.resource,
      viewType: Constants.LIST_VIEW,
      source: isStored ? Constants.DATA_FETCH_SOURCE_LOCAL : Constants.DATA_FETCH_SOURCE_REMOTE,
      queryNames: [this.query.getId()],
      queryValues: this.#values,
      offset,
      limit,
      dynamicParams: this.#dynamicParams,
    });
    return page.rows.map((row) => new ScriptRowWrapper(row, this.context));
  }
}
