/** A province, city and district with their codes; '' where none is chosen. */
export interface RegionChoice {
  province_id: number | ''
  province: string
  city_id: number | ''
  city: string
  district_id: number | ''
  district: string
}

/** An address with its position in GCJ-02, the coordinates of Chinese maps. Region codes have 2, 4 and 6 digits; unknown values are ''. */
export interface LocatedAddress extends RegionChoice {
  address: string
  latitude: number | ''
  longitude: number | ''
}

/** A place where customers collect their orders themselves. */
export interface Carry {
  carry_id: number
  carry_name: string
  carry_contact: string
  carry_mobile: string
  province_id: number
  province_name: string
  city_id: number
  city_name: string
  district_id: number
  district_name: string
  address: string
  /** GCJ-02 */
  latitude: number
  longitude: number
  /** 1 = in use, -1 = disabled */
  status: 1 | -1
}
