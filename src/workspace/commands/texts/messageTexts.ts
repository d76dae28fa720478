// What users read in the workspace, by groups.
export const messageTexts = {
  Sketch: {
    sketch: '草图',
    line: '折线',
    cornerRect: '拐角矩形',
    centerRect: '中心点矩形',
    centerCircle: '中心圆',
    threePntCircle: '3点圆',
    ellipse: '椭圆',
    centerArc: '中心圆弧',
    threePntArc: '3点圆弧',
    tangentArc: '切线圆弧',
    inscribedPolygon: '内接多边形',
    circumscribedPolygon: '外切多边形',
    interpolationSpline: '样条曲线',
    controlSpline: '控制点曲线',
    point: '点',
    toggleReference: '参考线',
    delElement: '删除',
    dimConstraint: '尺寸约束',
    copy2d: '复制图元',
    addSplinePnt: '增加曲线点',
    showConstraint: '显示/隐藏约束',
    showDimension: '显示/隐藏尺寸',
    chamferDD2d: '距离/距离倒角',
    chamferDA2d: '距离/角度倒角',
    centerArcSlot: '中心点圆弧槽',
    threeArcSlot: '三点圆弧槽',
    straightSlot: '直口槽',
    centerStraightSlot: '中心点直口槽',
    addConstraint: '添加约束',
    coincident: '重合',
    parallel: '平行',
    tangent: '切线',
    horizontal: '水平',
    vertical: '竖直',
    perpendicular: '垂直',
    equal: '相等',
    symmetric: '对称',
    fix: '固定',
    pointOnCurve: '点在线上',
    collinear: '共线',
    penetration: '穿透',
    fillet2d: '圆角',
    trim2d: '剪裁',
    offset2d: '偏移',
    convertEdge: '转换边界',
    mirror2d: '镜像',
    extend2d: '延伸',
    intersect2d: '交线',
    repairSketch: '检查草图',
    sketchText: '草图文字',
    insertDwgFile: '插入Dwg',
  },
  Drawing: {
    StandardThreeViews: '标准三视图',
    ModelView: '模型视图',
    ProjectionView: '投影视图',
    SectionView: '剖视图',
    AuxiliaryView: '辅助视图',
    Note: '注释',
    Label: '标签',
    SurfaceRoughness: '表面粗糙度符号',
    GeometricTolerance: '形位公差',
    BasicFeature: '基准特征',
    CenterMark: '中心标记',
    CenterLine: '中心线',
    Table: '表格',
    Annotation: '批注',
  },
  CommonCmd: {
    undo: '撤销',
    redo: '重做',
  },
  ExtrudeCmd: {
    extrude: '拉伸凸台/基体',
    extrudeCut: '拉伸切除',
    extrudeSurface: '拉伸曲面',
  },
  DatumPlaneCmd: {
    datumPlane: '基准面',
  },
  DatumLineCmd: {
    datumLine: '基准线',
  },
  RevolveCmd: {
    revolve: '旋转凸台/基体',
    revolveCut: '旋转切除',
    reverseDir: '反向',
    revolveSurface: '旋转曲面',
  },
  SweepCmd: {
    sweep: '扫描凸台/基体',
    sweepCut: '扫描切除',
    sweepSurface: '扫描曲面',
  },
  LoftCmd: {
    loft: '放样凸台/基体',
    loftCut: '放样切除',
    loftSurface: '放样曲面',
  },
  MirrorCmd: {
    mirrorSolid: '镜像',
  },
  PatternCmd: {
    linearPattern: '线性阵列',
    reverseDir: '反向',
    circularPattern: '圆周阵列',
    curvePattern: '曲线阵列',
    sketchDrivenPattern: '草图阵列',
  },
  ShellCmd: {
    extractShell: '抽壳',
  },
  ThickenCmd: {
    thicken: '加厚',
  },
  FilletCmd: {
    fillet: '圆角',
  },
  ChamferCmd: {
    chamfer: '倒角',
  },
  BooleanCmd: {
    boolean: '布尔运算',
  },
  DraftAngleCmd: {
    draftAngle: '拔模',
  },
  ThreeDCurveCmd: {
    threeDCurve: '三维曲线',
  },
  CurveThroughXYZPointsCmd: {
    curveThroughXYZPoints: '通过XYZ点的三维曲线',
  },
  SplitCmd: {
    split: '分割',
  },
  SplitLineCmd: {
    splitLine: '分割线',
  },
  DeleteSurfaceCmd: {
    deleteSurface: '删除面',
  },
  MoveFaceCmd: {
    moveFace: '移动面',
  },
  QualityAttributyCmd: {
    selectEntity: '选中的测量实体',
  },
  TrimSurfaceCmd: {
    trimSurface: '裁剪曲面',
  },
  ExtendSurfaceCmd: {
    extendSurface: '延伸曲面',
  },
  HoleCmd: {
    hole: '孔',
  },
  SolidRibCmd: {
    solidRib: '筋',
  },
  ProjectedCurveCmd: {
    projectedCurve: '投影曲线',
  },
  CompositeCurveCmd: {
    compositeCurve: '组合曲线',
  },
  ConnectCurveCmd: {
    connectCurve: '连接曲线',
  },
  HelixCurveCmd: {
    helixCurve: '螺旋曲线',
  },
  InsertCmd: {
    insert: '插入零件或装配',
    insertParametricPart: '插入参数化零件',
  },
  TransformCmd: {
    transform: '变换',
  },
  OffsetCmd: {
    offsetSurface: '偏移曲面',
  },
  FillCmd: {
    fillSurface: '填充曲面',
  },
  BoundaryCmd: {
    boundarySurface: '边界曲面',
  },
  PlaneSurfaceCmd: {
    planeSurface: '平面区域',
  },
  KnitSurfaceCmd: {
    knitSurface: '缝合曲面',
  },
  SurfaceCutCmd: {
    surfaceCut: '使用曲面切除',
  },
  Annotate: {
    autoDimension: '智能尺寸',
    label: '标签',
  },
  CosmeticThreadCmd: {
    cosmeticThread: '装饰螺纹线',
  },
  BoxCmd: {
    box: '长方体',
  },
  CylinderCmd: {
    cylinder: '圆柱体',
  },
  ConeCmd: {
    cone: '圆锥体',
  },
  SphereCmd: {
    sphere: '球体',
  },
  WedgeCmd: {
    wedge: '楔体',
  },
  PyramidCmd: {
    pyramid: '棱锥体',
  },
  TorusCmd: {
    torus: '圆环体',
  },
  RenderMode: {
    sectionalView: '剖视图',
  },
  SetAppearanceCmd: {
    setAppearance: '设置外观',
  },
  MateCmd: {
    mate: '配合',
  },
  ReplaceCmd: {
    replace: '替换零件或装配',
  },
  AssemblyPatternCmd: {
    assemblyLinearPattern: '线性阵列',
    assemblyCircularPattern: '圆周阵列',
    assemblyCurvePattern: '曲线阵列',
    assemblySketchDrivenPattern: '草图阵列',
  },
  AssemblyExtrudeCutCmd: {
    assemblyExtrudeCut: '拉伸切除',
  },
  AssemblyCheckInterCmd: {
    assemblyCheckInter: '干涉检查',
  },
  DerivedPartCmd: {
    derivedPart: '衍生',
  },
  VariableCmd: {
    variableList: '变量管理',
  },
};
