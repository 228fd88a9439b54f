import { get, type Paging, type Rows } from '@/kit/request'

/** A picture or video that is already on the server. */
export interface SpaceFile {
  file_url: string
  original_name: string
}

export interface SpaceGroup {
  shop_space_group_id: number
  name: string
}

/** 1 = pictures, 2 = videos */
export type SpaceType = 1 | 2

export interface SpaceQuery extends Paging {
  type: SpaceType
  name?: string
  shop_space_group_id?: number | ''
  start?: string
  end?: string
}

export const getSpaceGroupList = get('/upload/spaceGroupList')<{ type: SpaceType }, SpaceGroup[]>()
export const getSpaceAll = get('/upload/spaceAll')<SpaceQuery, Rows<SpaceFile>>()
/** Pictures of goods that all shops share. */
export const getItemImageList = get('/item/itemImageList')<SpaceQuery & { search?: string }, Rows<SpaceFile>>()
