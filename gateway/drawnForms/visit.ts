// Written by hand, as the desktop stores it: it holds the client's reading of drawn forms against the keys themselves.

const noText = { fontcolor: '', fontweight: '', fontstyle: '', textdecoration: '', textalign: '' }

/**
 * Widths count in 24 columns, so the default of 12 takes half a row and css(24) a whole one. Each
 * call builds a new object, which photo, results and grid extend by spreading.
 */
const css = (w = 12) => ({
  w, h: -1, height: -1, minw: 1, minh: -1, bgcolor: '', fontsize: 14, ...noText, letterspacing: 0,
  pagebreak_before: false, pagebreak_after: false,
})

/**
 * The label is shown unless the third argument is false. The second is the placeholder, which
 * title leaves empty to reach the third.
 */
const label = (text: string, placeholder_text = '', show = true) => ({
  text, show, label_text_align: 'left', label_position: 'top',
  css: { fontsize: 14, ...noText, letterspacing: 0 },
  placeholder_text, tooltip: '',
})

/**
 * The inner css is spread again because a css key replaces the whole nested object; without that,
 * letterspacing and the empty text keys would be lost.
 */
const title = (text: string, show = true) => {
  const whole = label(text, '', show)
  return { ...whole, css: { ...whole.css, fontsize: 18, fontweight: 'bold' } }
}

/**
 * One object shared by the materials that carry it. To change it for one of them, spread it into a
 * new object, as the expected amount does to add 元 as its suffix.
 */
const modifier = { prefix_str: '', suffix_str: '', prefix_icon: '', suffix_icon: '' }

/**
 * An empty field means no binding: isbind becomes false and datasource an empty string. With
 * bound('c__jiyao') the data source is ds-bfjl. What more holds is spread last and wins, which
 * lets contacts set isbind to true without naming a field.
 */
const bound = (field: string, datasource = 'ds-bfjl', more: object = {}) => ({
  isbind: !!field, datasource: field && datasource, field,
  addmode_behavior: 'editable', editmode_behavior: 'editable',
  defaultvaluetype: 'custom', defaultvalue: '', valueformat: '', format: { type: '' },
  linkcomponent: '', linkfield: '', complexformula: '',
  linkdata: { entity: '', conditions: [], showfield: '', triggerTiming: [1, 2] },
  ...more,
})

/**
 * Returns a list with a single rule, as it becomes the whole expression of an entry. The text of
 * the field is put into the message, so 拜访主题 gives 请填写拜访主题.
 */
const required = (text: string) => [{
  id: 'required', type: 'required', ruleproperty1: '', ruleproperty2: '', code: '', msg: `请填写${text}`, trigger: 'blur',
  isblock: true, value: '',
}]

/**
 * Values are positions counted from 1, as strings: 上门拜访 is '1' and 视频会议 '3'. Inserting or
 * reordering names therefore shifts the values, and the default of radio-way and the filter of the
 * on-site rule, both '1', would then mean another choice.
 */
const options = (...names: string[]) => ({
  datatype: 'custom',
  listvalue: names.map((name, index) => ({ name, value: String(index + 1) })),
  displayfield: '',
  valuefield: '',
})

/** Multiple choices are stored by their names. */
const named = (...names: string[]) =>
  ({ ...options(), listvalue: names.map(name => ({ name, value: name })) })

/**
 * The choices come from the data source that the entry is bound to, so listvalue stays empty. This
 * one object is shared by the entries that use it.
 */
const fromSource = { ...options(), datatype: 'datasource' }

/**
 * What an entry may say beyond type, gid, field and text. source and binding shape its datasource,
 * last is merged over the finished material, and lacks takes keys away at the very end.
 */
interface Own {
  w?: number
  visible?: boolean
  /**
   * Name of a data source declared in visit; left out, it falls back to ds-bfjl, the default in
   * bound.
   */
  source?: string
  /**
   * Merged over the defaults of the datasource, for instance to make defaultvalue a list where
   * several values are held.
   */
  binding?: object
  /**
   * Becomes the rule in expression, and does not appear as a key of the material.
   */
  required?: boolean
  /** Keys that the material lacks of the common ones. */
  lacks?: string
  /**
   * When left out, the material has no such key at all, not an empty one.
   */
  listsource?: object
  /** Its own keys. */
  last?: object
}

/** An entry field. */
function entry(type: string, gid: string, field: string, text: string, own: Own = {}) {
  // required is not taken apart here, because a local of that name would hide the function
  // required that is called below.
  const { w, visible = true, source, binding, lacks = '', listsource, last } = own
  // The placeholder depends on the type: ConfigInput and ConfigMoney match the pattern and get
  // 请输入, ConfigDate does not and gets 请选择. sortindex is 0 only until inOrder sets it. last comes
  // at the end, so its css or modifier replaces the common one as a whole.
  const material = {
    gid, type, visible, banprint: false, srch_pdf: false, css: css(w), sortindex: 0,
    name: { text, show: false }, description: '',
    datasource: bound(field, source, binding),
    label: label(text, /Input|Textarea|Number|Money|Percent|Mobile|EMail|BizEq/.test(type) ? '请输入' : '请选择'),
    expression: own.required ? required(text) : [],
    ...listsource && { listsource },
    methods: [], modifier, ...last,
  }
  // Runs after last is merged, so a key named in lacks is gone even if last brought it. 'srch_pdf
  // modifier' removes two keys; the default, an empty string, splits into one empty name that
  // matches no key.
  return Object.fromEntries(Object.entries(material).filter(([key]) => !lacks.split(' ').includes(key)))
}

/**
 * Returns copies numbered from 0 in the order of the list and leaves the originals as they are.
 * Order on the form is thus changed by moving an entry, not by setting a number.
 */
const inOrder = (materials: object[]) => materials.map((material, sortindex) => ({ ...material, sortindex }))

/**
 * The cast is needed because the lists are typed as plain objects. A material without a gid would
 * yield undefined here.
 */
const gidsOf = (materials: object[]) => materials.map(material => (material as { gid: string }).gid)

const noMargin = { margin_top: 0, margin_bottom: 0, padding_left: 0, padding_right: 0 }
const noPadding = { paddingtop: 0, paddingbottom: 0, paddingleft: 0, paddingright: 0 }

/**
 * The keys that containers share, at full width. There is no label, datasource or children here;
 * whoever spreads this adds those that the type needs.
 */
const container = (type: string, gid: string, name: string) => ({
  gid, type, visible: true, banprint: false, css: css(24), sortindex: 0, name: { text: name, show: false }, description: '',
})

// The visit itself

const decimalplace = { definetype: '', usenum: -1 }
/**
 * Given through last, this replaces the css that entry made, so it must carry the full css(24)
 * itself; a w passed to entry would be lost.
 */
const photo = { css: { ...css(24), picture_w: 120, picture_h: 120 } }
/**
 * Goes into the binding, so both keys end up in the datasource of the employee and the department.
 */
const people = { modemulti: false, showpath: false }

/**
 * Entries without a w take 12 of the 24 columns, so the date and the time of arrival fill a row
 * together. The place starts hidden and depends on the on-site rule, which refers to it and to
 * radio-way by gid. Since the way defaults to '1', the filter of that rule already matches on a
 * new form.
 */
const section = {
  ...container('ConfigSection', 'section-visit', '拜访信息'),
  columnsnum: 24,
  label: { ...title('拜访信息'), allowbreak: true },
  children: inOrder([
    entry('ConfigRadio', 'radio-way', 'c__baifangfangshi', '拜访方式', {
      w: 24, required: true, lacks: 'modifier', binding: { defaultvalue: '1' }, listsource: options('上门拜访', '电话拜访', '视频会议'),
    }),
    entry('ConfigDate', 'date-when', 'c__baifangshijian', '拜访时间', {
      required: true, binding: { valueformat: 'yyyy-MM-dd HH:mm' },
    }),
    entry('ConfigTime', 'time-arrival', 'c__daofangshike', '到访时刻', { binding: { valueformat: 'HH:mm' } }),
    entry('ConfigPeriod', 'period-trip', 'c__chuchaiqijian', '出差期间', {
      w: 24, lacks: 'modifier', binding: { defaultvalue: ['', ''] },
    }),
    entry('ConfigLocation', 'location-place', 'c__baifangdidian', '拜访地点', {
      w: 24, visible: false, binding: { defaultvalue: ['', ''] } }),
    entry('ConfigMulti', 'multi-purpose', 'c__baifangmudi', '拜访目的', {
      source: 'ds-bfjl01', binding: { defaultvalue: [] }, listsource: fromSource,
    }),
    entry('ConfigSelect', 'select-interest', 'c__yixiang', '成单意向', { source: 'ds-bfjl02', listsource: fromSource }),
    entry('ConfigCheckbox', 'checkbox-brought', 'c__xiedaiziliao', '携带资料', {
      w: 24, lacks: 'modifier', binding: { defaultvalue: [] }, listsource: named('样品', '报价单', '产品手册'),
    }),
    entry('ConfigChoice', 'choice-mood', 'c__taidu', '客户态度', { visible: false, listsource: options('积极', '一般', '冷淡') }),
    entry('ConfigNumber', 'number-people', 'c__canyurenshu', '参与人数', { last: { decimalplace } }),
    entry('ConfigPercent', 'percent-chance', 'c__chengjiaokeneng', '成交可能'),
    entry('ConfigMoney', 'money-expected', 'c__yujijine', '预计金额', {
      binding: { format: { type: 'RMB' } }, last: { decimalplace, modifier: { ...modifier, suffix_str: '元' } },
    }),
    entry('ConfigAutoNumber', 'autonumber-code', 'c__bianhao', '拜访编号', { lacks: 'expression' }),
  ]),
  childcss: noMargin,
  contentcss: noPadding,
}

/**
 * Kept as a list of its own because tabs needs it twice: for the ids of the first tab and among
 * the children.
 */
const companions = [
  entry('ConfigEmployee', 'employee-next', 'c__genjinren', '跟进人', {
    source: 'ds-user', binding: people, listsource: fromSource,
  }),
  entry('ConfigDepartment', 'department-helping', 'c__xiezhubumen', '协助部门', {
    source: 'ds-businessunit', binding: { ...people, defaultvalue: '030-100100006' }, listsource: fromSource,
  }),
  entry('ConfigReferenceMulti', 'referencemulti-companions', 'c__tongxingren', '同行人员', {
    w: 24, source: 'ds-user', binding: { defaultvalue: [] }, listsource: fromSource,
  }),
]
/**
 * The mapping refers to gids in this same list: the name found goes into the company field itself
 * and the phone into input-phone. Renaming either gid means changing it here too.
 */
const reachable = [
  entry('ConfigMobileNo', 'mobileno-customer', 'c__shouji', '手机'),
  entry('ConfigEMail', 'email-customer', 'c__youxiang', '客户邮箱'),
  entry('ConfigInput', 'input-phone', 'c__dianhua', '电话'),
  entry('ConfigBizEq', 'bizeq-customer', 'c__gongshangmingcheng', '工商名称', {
    last: {
      mapping: [
        { use: true, bizfield: 'name', componentid: 'bizeq-customer' },
        { use: true, bizfield: 'phone', componentid: 'input-phone' },
      ],
    },
  }),
]

/**
 * The children are one flat list numbered across both tabs, companions 0 to 2 and reachable 3 to
 * 6; only childIds tells which tab a child belongs to. tabbarShow must be the tid of one of the
 * tabs.
 */
const tabs = {
  ...container('ConfigTabbar', 'tabbar-people', '人员'),
  columnsnum: 24,
  label: { ...title('人员', false), allowbreak: true },
  methods: [],
  tabbar: [
    { name: '我方人员', tid: 'f01', childIds: gidsOf(companions) },
    { name: '对方联系方式', tid: 'f02', childIds: gidsOf(reachable) },
  ],
  tabbarShow: 'f01',
  children: inOrder([...companions, ...reachable]),
  childcss: noMargin,
  contentcss: noPadding,
}

/**
 * The first column of grid. The css of the text area is replaced through last, hence css(24) is
 * spread there again before linenum is added.
 */
const results = [
  entry('ConfigTextarea', 'textarea-result', 'c__jieguo', '结果说明', {
    lacks: 'srch_pdf', last: { css: { ...css(24), linenum: 3 } },
  }),
  entry('ConfigSubject', 'subject-wanted', 'c__guanzhufenlei', '关注产品分类', {
    source: 'ds-subject', binding: { defaultvalue: '013-100100002' }, listsource: fromSource,
  }),
]
/**
 * The photo starts hidden and is shown by the on-site rule through its gid, picture-scene.
 */
const photos = [
  entry('ConfigPicture', 'picture-scene', 'c__xianchangzhaopian', '现场照片', {
    visible: false, lacks: 'srch_pdf modifier', binding: { allow_photograph: true, allow_upload: true },
    last: { ...photo, btntext: '上传图片' },
  }),
]
/**
 * A list even for one material, because grid numbers and lists the contents of each column.
 */
const files = [
  entry('ConfigAttachment', 'attachment-files', 'c__fujian', '附件', { lacks: 'srch_pdf', last: { btntext: '上传附件' } }),
]

/**
 * The column widths 12, 6 and 6 add up to 24. childids places the materials in the columns, while
 * children holds them all in one list. inOrder runs for each column by itself, so the sortindex
 * starts anew: 0 and 1 for results, 0 for photos, 0 for files.
 */
const grid = {
  ...container('ConfigGridContainer', 'gridcontainer-result', '拜访结果'),
  css: { ...css(24), bgcolor: '#fff8ee', bgurl: '', bgsize: '' },
  label: title('拜访结果'),
  datasource: bound('', '', { defaultvaluetype: '' }),
  grid: {
    columns: [[12, results], [6, photos], [6, files]].map(([column, materials]) =>
      ({ column, childids: gidsOf(materials as object[]) })),
    css: { gap: 0, ...noPadding },
  },
  children: [results, photos, files].flatMap(inOrder),
  childcss: noMargin,
  contentcss: noPadding,
}

/** People whom the visitor met: records of their own, that belong to the customer. */
const contacts = {
  ...container('ConfigSubForm', 'subform-contacts', '新联系人'),
  datasource: {
    ...bound('', '', { isbind: true, datasource: 'ds-contact' }),
    linkformdata: { entity: '', conditions: [], filterid: '' },
  },
  label: label('新联系人'),
  methods: [],
  children: inOrder([
    entry('ConfigInput', 'input-contact', 'contactName', '姓名', { source: 'ds-contact' }),
    entry('ConfigMobileNo', 'mobileno-contact', 'mobilePhone', '手机', { source: 'ds-contact' }),
    entry('ConfigRadio', 'radio-contact', 'c__juese', '角色', {
      w: 24, source: 'ds-contact', lacks: 'modifier', listsource: options('决策人', '采购', '技术', '财务'),
    }),
    entry('ConfigInput', 'input-customer', 'accountId', '所属客户', {
      visible: false, source: 'ds-contact', binding: { complexformula: 'c__kehu' },
    }),
  ]),
  collect: [],
  operation: { addmode_add: true, addmode_del: true, editmode_add: true, editmode_del: true, allow_check: true },
  childcss: { list_minwidth: [], list_fixedcolumn: [] },
}

// What the company knows of the chosen customer

const ofCustomer = {
  datasourcetype: 'single',
  datasource: ['ds-salesorder'],
  datasource_relate: { type: '', relatefields: [] },
  filtercondition: {
    type: 'AND',
    filters: [{
      fieldname: 'ds-salesorder.accountId', fieldtype: 'reference', operator: '=', type: '',
      valuetype: 'formula', value: ['{c__kehu}'],
    }],
    children: [],
  },
  use_filtercondition: true,
  isbind: false,
}

const noSort = { type: '', field: '' }
const noSorts = { list: [] }
const replaces = { types: [], str: '' }
/**
 * Stands as a base inside dressed for the figures and the table, but is spread directly into the
 * format of the bar chart, which has no base level.
 */
const money = { type: 'numerical', decimal: 2, unit: '元', template: '' }
const plain = { type: '', decimal: 0, unit: '', template: '' }
/**
 * Wraps a number or date format in the outer keys for prefix, suffix and replacements; base is
 * used as given, not copied.
 */
const dressed = (base: object) => ({ base, prefix_str: '', suffix_str: '', replaces })

/**
 * Adds label, methods and modifier to a container. The datasource is left to the caller, who
 * spreads ofCustomer into it so that the orders are limited to the chosen customer.
 */
const chart = (type: string, gid: string, text: string) =>
  ({ ...container(type, gid, text), label: label(text), methods: [], modifier })

/**
 * Used as it is for the x axis; the y axis spreads it to draw solid grid lines.
 */
const axis = {
  labelshow: true, tickshow: true, gridstyle: '', lineshow: true, label: { fontcolor: 'rgba(23, 26, 29, 0.4)', fontsize: 12 },
}

/**
 * Sums the order totals by month of the order date. accurate: 'month' does the grouping on the
 * category side, aggregate: 'sum' the adding on the series side.
 */
const turnover = {
  ...chart('ConfigChartBar', 'chartbar-orders', '每月订单金额'),
  datasource: {
    ...ofCustomer,
    category_axis: {
      list: [{ field: 'ds-salesorder.orderDate', accurate: 'month', calculate: { sorts: noSort }, format: dressed(plain) }],
    },
    serieslist: {
      list: [{
        field: 'ds-salesorder.total', accurate: '', calculate: { sorts: noSort, aggregate: 'sum' },
        format: { ...money, thousand: true },
        sequence: { reference_axis: 'major', labelshow: true, forward_color: '', reverse_color: '' },
        other: { tooltip_text: '', titlealias: '订单金额' },
      }],
    },
    sortcombi: noSorts,
  },
  style: {
    height: 240, allowexport: false, allowrefresh: true,
    xaxisshow: true, yaxisshow: true, datalabelshow: false, legendshow: false,
    xaxis: axis, yaxis: { ...axis, gridstyle: 'solid' }, datalabel: { fontsize: 12, position: 'middle' },
  },
}

/**
 * Prefixes the field with the data source, so 'total' becomes ds-salesorder.total. The name must
 * match the one that ofCustomer lists and visit declares.
 */
const figure = (field: string, aggregate: string, titlealias: string, base: object) => ({
  field: `ds-salesorder.${field}`, accurate: '', calculate: { aggregate }, format: dressed(base),
  other: { visible: true, titlealias },
})

/**
 * Counts the orders by their id and sums the total and the received money, over the same filtered
 * orders as the chart and the table.
 */
const figures = {
  ...chart('ConfigChartIndicator', 'chartindicator-orders', '客户概况'),
  datasource: {
    ...ofCustomer,
    indicatorlist: {
      list: [
        figure('orderId', 'count', '订单数', plain),
        figure('total', 'sum', '订单金额', money),
        figure('c__yihuikuan', 'sum', '已回款', money),
      ],
    },
    comparelist: { list: [] },
    sortcombi: noSorts,
  },
  style: { model: 'model01', cuttingline: true, contentalign: 'left', columnsize: { mobile: 2, pc: 4 } },
}

/**
 * base is laid over plain, style over the column settings. For the order date this turns type into
 * 'time' and timemode into 'yyyy-MM-dd', while decimal stays 0; for c__jiesuanfangshi only hidden
 * changes.
 */
const column = (field: string, base: object = {}, style: object = {}) => ({
  field: `ds-salesorder.${field}`,
  accurate: '',
  calculate: { sorts: noSort, aggregate: '', isgroup: false, isstats: false },
  format: dressed({ ...plain, thousand: false, timemode: '', ...base }),
  column: {
    fontcolor: '', width: '', bgcolor: '', textalign: '', sortbtn_show: true, tooltip_head: '', textencry: false, hidden: false,
    maxline: 1, ...style,
  },
  bizstyle: [],
  other: { titlealias: '' },
})

/**
 * Newest orders first, five to a page. The sorting stands in sortcombi for the whole table; the
 * columns themselves carry noSort.
 */
const orders = {
  ...chart('ConfigTable', 'table-orders', '历史订单'),
  datasource: {
    ...ofCustomer,
    columnlist: {
      list: [
        column('c__NOM'),
        column('orderDate', { type: 'time', timemode: 'yyyy-MM-dd' }),
        column('total', { ...money, thousand: true }, { textalign: 'right' }),
        column('c__jiesuanfangshi', {}, { hidden: true }),
      ],
    },
    sortcombi: { list: [{ field: 'ds-salesorder.orderDate', type: 'desc' }] },
    statslist: { list: [] },
  },
  setting: {
    viewmode: 'split', fixedhead: true, fixedcolumn: 0, allowexport: false, allowrefresh: false,
    pagination: { show: true, pagesize: 5, align: 'left', issingle: false, pagesize_select: false },
  },
}

/**
 * The placeholders read the first record of ds-product by the name of the source and its fields,
 * so productName and price must stay in the field list declared for it in visit.
 */
const promotion = {
  ...container('ConfigMarkdown', 'markdown-promotion', '本月主推'),
  datasource: bound('', '', {
    defaultvalue: '本月主推 **{{ds-product.data[0].productName}}**，标准单价 {{ds-product.data[0].price}} 元\n\n拜访时请带上样品和报价单。',
  }),
  label: label('本月主推'),
  methods: [],
}

/**
 * The name is what bindings, chart fields and text placeholders refer to. more is spread last: it
 * marks ds-bfjl as the main source, and turns ds-bfjl01 and ds-bfjl02, which read the same entity,
 * into lists of choices for one field each.
 */
const source = (name: string, entityname: string, fieldname = '', more: object = {}) => ({
  name, type: 'entity', ismain: false, entityname, fieldname, typename: '', showfield: '',
  filtercondition: { type: '', filters: [], children: [] },
  linkmain_field: '', primarykey: '', sortField: '', ascending: true, ...more,
})

/** A visit with all that belongs to it. The client does not know the material for spoken notes. */
export const visit = {
  gid: 'containerform-visit',
  type: 'ConfigContainerForm',
  css: {
    ...noPadding,
    width: { type: 'auto', customvalue: '' },
    print: { pageformat_type: 'definite', pageformat_value: 'a4', orientation: 'portrait', compress: true, unit: 'mm' },
  },
  name: { text: '拜访', show: false },
  description: '',
  datasource: [
    source('ds-bfjl', 'e__bfjl', '', { ismain: true }),
    source('ds-bfjl01', 'e__bfjl', 'c__baifangmudi', { type: 'dropdownlist' }),
    source('ds-bfjl02', 'e__bfjl', 'c__yixiang', { type: 'dropdownlist' }),
    source('ds-account', 'Account', 'accountName,phone', { showfield: 'accountName', primarykey: 'accountId' }),
    source('ds-user', 'User', 'userName,mobilePhone', { showfield: 'userName', primarykey: 'userId' }),
    source('ds-businessunit', 'BusinessUnit', 'name', { showfield: 'name', primarykey: 'businessUnitId' }),
    source('ds-subject', 'Subject', '', { type: 'subject', typename: '产品分类' }),
    source('ds-contact', 'Contact'),
    source('ds-salesorder', 'SalesOrder'),
    source('ds-product', 'Product', 'productName,price'),
  ],
  label: { ...title('', false), inline: false },
  expression: [],
  methods: [],
  columnsnum: 24,
  form: inOrder([
    entry('ConfigReference', 'reference-customer', 'c__kehu', '拜访客户', {
      w: 24, required: true, source: 'ds-account', listsource: fromSource,
    }),
    figures,
    entry('ConfigInput', 'input-subject', 'c__zhuti', '拜访主题', { w: 24, required: true }),
    promotion,
    section,
    { gid: 'voicenote-visit', type: 'ConfigVoiceNote', visible: true, label: label('语音备注'), datasource: bound('c__jiyao') },
    tabs,
    grid,
    entry('ConfigArea', 'area-visit', 'c__baifangdiqu', '拜访地区', { w: 24, listsource: fromSource }),
    contacts,
    entry('ConfigSignatureHand', 'signaturehand-customer', 'c__kehuqianming', '客户签名', { w: 24, lacks: 'srch_pdf modifier' }),
    turnover,
    orders,
  ]),
  usesubmit: true,
  childcss: { ...noMargin, margin_bottom: 16 },
  bizrule: {
    rules: [{
      id: 'on-site',
      name: '上门拜访须记录地点和照片',
      use: true,
      filters: [{ id: 'way', splicetype: 'AND', opera: '=', componentid: 'radio-way', valuetype: 'custom', values: ['1'] }],
      actions: [{
        id: 'show', type: 'show', values: ['location-place', 'picture-scene'],
        svconfig: { type: '', componentid: '', list: [] },
      }],
    }],
  },
  variable: [],
}
