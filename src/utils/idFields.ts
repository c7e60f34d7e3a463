/** By entity, the name of its id field, which only its records tell. What colleagues write to one another is not read as these are. */
export const idFields = new Map([['Activity', 'activityId'], ['Approval', 'approvalId']])
