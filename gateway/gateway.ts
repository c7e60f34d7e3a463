/*
 * Finds the endpoint for a call, runs it and wraps what it gives or refuses in an envelope. answer
 * is the entrance: it asks for a planned situation, which may change the status or delay the
 * reply, and has perform run the function that endpointOf chose. Names of method and path are
 * looked up among the open endpoints first, then for form tokens, then for visitors and at last
 * for signed-in users. The last two run within the company of the visitor or user.
 */
import { type Call, type Endpoints, type Envelope, FileReply, Refusal } from './call.ts'
import { accounts } from './endpoints/accounts.ts'
import { analysis } from './endpoints/analysis.ts'
import { approval } from './endpoints/approval.ts'
import { assistant } from './endpoints/assistant.ts'
import { attendance } from './endpoints/attendance.ts'
import { batchRules } from './endpoints/batchRules.ts'
import { boards } from './endpoints/boards.ts'
import { callCentre, connectedCalls } from './endpoints/callCentre.ts'
import { charts } from './endpoints/charts.ts'
import { codes } from './endpoints/codes.ts'
import { desktop } from './endpoints/desktop.ts'
import { documents } from './endpoints/documents.ts'
import { drawnFormEndpoints } from './endpoints/drawnForms.ts'
import { feed } from './endpoints/feed.ts'
import { bucket, fileAt, files } from './endpoints/files.ts'
import { forms } from './endpoints/forms.ts'
import { inventory } from './endpoints/inventory.ts'
import { invitations } from './endpoints/invitations.ts'
import { lists } from './endpoints/lists.ts'
import { menu } from './endpoints/menu.ts'
import { metadata } from './endpoints/metadata.ts'
import { messages } from './endpoints/messages.ts'
import { messenger } from './endpoints/messenger.ts'
import { outerShares, paymentControl } from './endpoints/outerShares.ts'
import { openShortAddress, outside } from './endpoints/outside.ts'
import { places } from './endpoints/places.ts'
import { pools } from './endpoints/pools.ts'
import { posting } from './endpoints/posting.ts'
import { progress } from './endpoints/progress.ts'
import { recordActions } from './endpoints/recordActions.ts'
import { recordData } from './endpoints/recordData.ts'
import { records } from './endpoints/records.ts'
import { registry } from './endpoints/registry.ts'
import { registration } from './endpoints/registration.ts'
import { payPage, ruleButtons } from './endpoints/ruleButtons.ts'
import { sharing } from './endpoints/sharing.ts'
import { signIn } from './endpoints/signIn.ts'
import { statements } from './endpoints/statements.ts'
import { stock } from './endpoints/stock.ts'
import { todo } from './endpoints/todo.ts'
import { trees } from './endpoints/trees.ts'
import { user } from './endpoints/user.ts'
import { visitors } from './endpoints/visitors.ts'
import { workflow } from './endpoints/workflow.ts'
import { visitorWith } from './engine/outerShares.ts'
import { inCompany } from './entities/index.ts'
import { loosen } from './loosen.ts'
import { pages } from './pages.ts'
import { userOf } from './sessions.ts'
import { control, isLoose, nextSituation, waitFor } from './situations.ts'

/** Endpoints that need no sign-in. */
const open: Endpoints<Call> = {
  ...signIn, ...registration, ...messenger, ...bucket, ...places, ...codes, ...desktop, ...connectedCalls, ...payPage, ...pages, ...control, ...paymentControl,
}

/** Endpoints of a signed-in user, one file for each family. */
const signedIn: Endpoints = {
  ...user, ...menu, ...metadata, ...lists, ...recordData, ...records, ...recordActions, ...forms, ...trees,
  ...stock, ...files, ...statements, ...analysis, ...approval, ...workflow, ...todo, ...batchRules, ...documents,
  ...messages, ...sharing, ...pools, ...accounts, ...ruleButtons, ...progress, ...feed, ...posting, ...outside, ...boards,
  ...inventory, ...assistant, ...registry, ...outerShares, ...charts, ...attendance, ...drawnFormEndpoints, ...callCentre,
}

/**
 * A refusal travels inside the envelope as error_code, with status 200, so the status alone does
 * not tell whether a call succeeded.
 */
export interface Reply {
  status: number
  content: Envelope | FileReply
}

/**
 * An error that is no Refusal passes through perform and rejects this promise, so the caller has
 * to deal with it.
 */
export async function answer(call: Call): Promise<Reply> {
  const situation = nextSituation(call.path)
  if (!situation) return withStatus(await perform(call))
  const { status, reply } = situation
  // A refused call must not have done its work; a late answer tells of work that was done at once.
  const content = status !== 200 || reply.error_code ? accepted(null) : await perform(call)
  await waitFor(situation)
  // The situation's reply is spread last, so its fields win over those of the envelope. A file
  // keeps its content and takes only the status.
  return { status, content: content instanceof FileReply ? content : { ...content, ...reply } }
}

async function perform(call: Call): Promise<Envelope | FileReply> {
  try {
    const data = await endpointOf(call)()
    // A file leaves before loosen, which would rebuild it as a plain object without the class that
    // answer and withStatus test for.
    if (data instanceof FileReply) return data
    // Only the data is loosened, so error_code stays a number. An endpoint without a result then
    // gives {} instead of null.
    return accepted(isLoose() && /^\/(gw|appLogin|worklogin)\//.test(call.path) ? loosen(data) : data)
  } catch (error) {
    if (!(error instanceof Refusal)) throw error
    return { error_code: error.code, error_msg: error.message, data: error.data }
  }
}

function endpointOf(call: Call): () => unknown {
  const name = `${call.method} ${call.path}`
  // The rest of the path varies in these two, so they are matched by their beginning and not by
  // the full name.
  if (name.startsWith('GET /bucket/')) return () => fileAt(call.path)
  if (name.startsWith('GET /s/')) return () => openShortAddress(call.path)
  if (Object.hasOwn(open, name)) return () => open[name]!(call)
  // A form token opens only the names in invitations; with another name the call goes on and needs
  // a visitor or a user.
  if (call.query.formToken && Object.hasOwn(invitations, name)) return () => invitations[name]!(call)
  const token = call.query.loginToken ?? ''
  const visitor = visitorWith(token)
  // Once the token belongs to a visitor, the signed-in endpoints are out of reach: a name that
  // visitors lacks is refused.
  if (visitor) {
    if (!Object.hasOwn(visitors, name)) throw new Refusal('您没有权限')
    return () => inCompany(visitor.user.oid, () => visitors[name]!({ ...call, visitor }))
  }
  if (!Object.hasOwn(signedIn, name)) throw new Refusal(`样例组织没有接口 ${name}`)
  return () => {
    // The name was checked before the token, so an unknown endpoint is refused whether or not a
    // user is signed in.
    const user = userOf(token)
    return inCompany(user.oid, () => signedIn[name]!({ ...call, user, token }))
  }
}

const withStatus = (content: Envelope | FileReply): Reply =>
  ({ status: content instanceof FileReply ? content.status : 200, content })

/**
 * Only a missing result becomes null; 0, false and an empty text stay as they are.
 */
const accepted = (data: unknown): Envelope => ({ error_code: 0, error_msg: '', data: data ?? null })
