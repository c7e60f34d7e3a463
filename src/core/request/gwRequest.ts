import type { RequestOptions } from './types.ts'
import { ResponseData } from './types.ts'

/** The only client of the gateway. */
export async function gwRequest<T = unknown>(_path: string, _options: RequestOptions = {}): Promise<ResponseData<T>> {
  return new ResponseData<T>().setMsg('请求错误')
}
