/** What the public business registry knows of a company. */
export interface RegisteredCompany {
  /**
   * Made from the position in the list, `91330001` for the first; a row put in earlier changes the
   * ids behind it.
   */
  id: string
  name: string
  legalPerson: string
  founded: string
  capital: string
  address: string
  trade: string
  staff: string
  phone: string
}

/**
 * The rows are read by position, so their eight texts have to keep the order of the names below.
 * Figures such as capital and staff remain text.
 */
export const registeredCompanies: readonly RegisteredCompany[] = [
  ['杭州启源智能装备有限公司', '沈嘉禾', '2016-04-18', '2000万元', '杭州市滨江区江南大道3888号', '自动化设备', '126', '0571-86990120'],
  ['杭州启明星包装有限公司', '许文杰', '2009-11-02', '800万元', '杭州市余杭区良睦路1399号', '包装', '58', '0571-88730466'],
  ['宁波海曙精工制造有限公司', '陆思远', '2012-07-25', '1500万元', '宁波市海曙区启运路72号', '精密制造', '210', '0574-87305518'],
  ['无锡华光新能源有限公司', '顾一鸣', '2018-03-09', '5000万元', '无锡市新吴区长江路21号', '新能源', '340', '0510-85223017'],
].map(([name, legalPerson, founded, capital, address, trade, staff, phone], index) => ({
  id: `9133${String(index + 1).padStart(4, '0')}`, name: name!, legalPerson: legalPerson!, founded: founded!, capital: capital!,
  address: address!, trade: trade!, staff: staff!, phone: phone!,
}))
