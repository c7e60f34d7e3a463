interface SerialDocument {
  /** The quantity that is counted where a product is kept by serial numbers. */
  quantity: string
  /** The numbers are new to the stock; all others leave it. */
  isIncoming?: boolean
}

/** The lines of stock documents. */
export const serialDocuments: Partial<Record<string, SerialDocument>> = {
  e__rkjlmx: { quantity: 'c__shuliang', isIncoming: true },
  e__cxrkdmx: { quantity: 'c__shuliang', isIncoming: true },
  e__qtrkmx: { quantity: 'c__shuliang', isIncoming: true },
  e__wfrknewmx: { quantity: 'c__shuliang', isIncoming: true },
  e__wftlnewmx: { quantity: 'c__shuliang', isIncoming: true },
  e__scrkd: { quantity: 'c__rukushuliang', isIncoming: true },
  e__ckjlmx: { quantity: 'c__shuliang' },
  e__sclldmx: { quantity: 'c__shuliang' },
  e__qtckmx: { quantity: 'c__shuliang' },
  e__wfthmx: { quantity: 'c__shuliang' },
  e__xsthmx: { quantity: 'c__tuihuoshuliang' },
  e__cgthmx: { quantity: 'c__tuihuoshuliang' },
  e__cxlld: { quantity: 'c__chukushuliang' },
  e__wfflnewmx: { quantity: 'c__shul' },
}
