/*
 * Resets a forgotten password in three requests: ask for a code, check it, then set the new
 * password with that code. Nothing is kept between them, so the caller passes phone or mail
 * address anew; `given` drops a blank one.
 */
import { given } from './signIn.ts'
import { get } from '@/core/request/service.ts'

export const req_findPasswordSecurityCode = (mobilePhone: string, emailAddress: string, organizationId: string) =>
  get('/appLogin/findPasswordSecurityCode', { organizationId, ...given({ mobilePhone, emailAddress }) })

export const req_findPasswordVerifySecurityCode = (mobilePhone: string, emailAddress: string, securityCode: string) =>
  get('/appLogin/findPasswordVerifySecurityCode', { securityCode, ...given({ mobilePhone, emailAddress }) })

export const req_updateUserPassword = (
  mobilePhone: string, emailAddress: string, loginPassword: string, securityCode: string, organizationId: string,
) => get('/appLogin/updateUserPassword', {
  loginPassword, securityCode, organizationId, ...given({ mobilePhone, emailAddress }),
})
