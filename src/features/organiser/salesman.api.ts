import { get, type Paging } from '@/kit/request'

export interface Salesman {
  manage_id: number
  true_name: string
  mobile: string
}

/** The page -1 has them all. */
export const salesmanList = get('/salesman/index')<Paging & { search?: string }, Salesman[]>()
