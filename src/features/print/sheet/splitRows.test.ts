import { expect, test } from 'vitest'
import { splitRows, type TableSpace } from './splitRows'

const space: TableSpace = { first: 100, next: 200, head: 20, foot: 30, sums: 'every' }
const rows = (count: number, height = 20) => Array<number>(count).fill(height)

test.each<[string, number[], Partial<TableSpace>, number[]]>([
  ['rows that fit', rows(2), {}, [2]],
  ['each page keeps room for its sums', rows(10), {}, [2, 7, 1]],
  ['without sums there is room for more', rows(10), { foot: 0 }, [4, 6]],
  ['sums behind the last row take it along', rows(4), { sums: 'last' }, [3, 1]],
  ['a table that begins too low goes on the next page', rows(3), { first: 60 }, [0, 3]],
  ['a row higher than the page has one of its own', [20, 400, 20], {}, [1, 1, 1]],
  ['no rows', [], {}, [0]],
])('a printed table is divided into pages: %s', (_, heights, own, pages) => expect(splitRows(heights, { ...space, ...own })).toEqual(pages))
