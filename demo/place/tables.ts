import type { Carry } from '@/features/place/place'

export interface PlaceTables {
  carries: Carry[]
}
