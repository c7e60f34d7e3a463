/*
 * Maps each kind of item to the request for its types and hands that to `remember`, keyed by kind;
 * tasks get a fixed menu instead.
 */
import { type FeedKind, taskType } from './item.ts'
import { ResponseData } from '@/core/request/types.ts'
import {
  type FeedMenu, req_GetEventNavMenu, req_GetEventNavMenu_Approval, req_GetEventNavMenus,
} from '@/services/event/lookups.ts'
import { remember } from '@/utils/remember.ts'

const taskMenu: FeedMenu = { menuLabel: '任务', menuName: 'Task', menuURL: taskType }

const questions: Record<FeedKind, () => Promise<ResponseData<FeedMenu[]>>> = {
  Fresh: req_GetEventNavMenu,
  Activity: req_GetEventNavMenus,
  Approval: req_GetEventNavMenu_Approval,
  // Wrapped like a server's answer, so that tasks need no case of their own.
  Task: async () => new ResponseData<FeedMenu[]>().setData([taskMenu]),
}

/** The types of items that a user can write, by their kind. */
export const { known: menus, of: menusOf } = remember<FeedMenu[]>(kind => questions[kind as FeedKind]())
