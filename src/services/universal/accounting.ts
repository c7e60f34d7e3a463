/*
 * Asks for accounting reports, subject balances, periods and voucher details. Each function is a
 * single request without a declared reply shape, so the caller has to know the form of the data.
 */
import { get, post } from '@/core/request/service.ts'

export const getAccountingReportData = (templateId: string, startPeriod: string, endPeriod: string) =>
  get('/gw/accounting/GetAccountingReportData', { templateId, startPeriod, endPeriod })

/**
 * The second argument is never sent but holds its place: without it, the later arguments of
 * existing calls would shift by one.
 */
export const GetSubjectBalanceTableData = (
  accountingPeriodId: string, _unused: unknown, showSupplementaryAccounting: boolean, supplementaryAccountingValue: string,
  selectSupplementaryAccountingRecordId: string, subjectId: string,
) =>
  post('/gw/accounting/GetSubjectBalanceTableData', {
    accountingPeriodId, showSupplementaryAccounting, supplementaryAccountingValue, selectSupplementaryAccountingRecordId,
    subjectId,
  })

/**
 * The body stays empty and the search goes into the third argument, with the page size fixed at
 * 20.
 */
export const GetSupplementaryAccountingEntityRecord = (entityLabel: string, searchValue: string, currentPage: number) =>
  post('/gw/accounting/GetSupplementaryAccountingEntityRecord', {}, {
    entityLabel, searchValue, currentPage, showPageSize: 20,
  })

export const GetAccountingPeriodData = () => get('/gw/accounting/GetAccountingPeriodData')

export const GetAccountingVoucherDetailData = (
  periodId: string, voucherNumber: string, startDate: string, endDate: string, supplementaryAccountingValue: string,
  selectRecordId: string,
) =>
  get('/gw/accounting/GetAccountingVoucherDetailData', {
    periodId, voucherNumber, startDate, endDate, supplementaryAccountingValue, selectRecordId,
  })
